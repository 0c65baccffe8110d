// A process of its own that sends requests by their timetable, and answers how long each took and how much came back.
// It keeps its beat whatever comes back: no request waits for the answer to another.
import { Agent, request } from 'node:http';

const agent = new Agent({ keepAlive: true });
const tags = new Map();

/** As a browser does, it tells of the copy that it keeps of an answer, and so gets the same again only by name. */
function send({ address, method = 'GET', path, headers, body }) {
  return new Promise(resolve => {
    const kept = headers.Authorization + path;
    const sent = performance.now();
    const conditional = tags.has(kept) && { 'If-None-Match': tags.get(kept) };
    const options = { method, agent, headers: { 'Accept-Encoding': 'gzip, deflate', ...headers, ...conditional } };
    request(address + path, options, answer => {
      let size = 0;
      answer.on('data', part => {
        size += part.length;
      });
      answer.on('end', () => {
        if (answer.headers.etag) tags.set(kept, answer.headers.etag);
        resolve({ status: answer.statusCode, size, took: performance.now() - sent });
      });
    })
      .on('error', error => resolve({ status: error.code, size: 0, took: performance.now() - sent }))
      .end(body);
  });
}

process.on('message', async requests => {
  const begun = performance.now();
  const answers = [];
  for (const one of requests) {
    const wait = begun + one.due - performance.now();
    if (wait > 0) await new Promise(resolve => setTimeout(resolve, wait));
    answers.push(send(one));
  }
  process.send(await Promise.all(answers));
});
