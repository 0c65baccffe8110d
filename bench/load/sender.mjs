// Sends requests by their timetable, and tells how long each answer took and how long it was. No request waits for the
// answer to another: were the service slow, a sender that waited would ask less, and find it quick.
import { Agent, request } from 'node:http';

/** Each device keeps its connections, as many as a browser makes, and gives up when its client would. */
const agents = new Map();
const CONNECTIONS = 6;
const PATIENCE = 30_000;

function agentOf(device) {
  if (!agents.has(device)) agents.set(device, new Agent({ keepAlive: true, maxSockets: CONNECTIONS }));
  return agents.get(device);
}

const tags = new Map();
const STATE = 'x-vq-state';
let state;

/** As a page does, it keeps each device's answers, asks whether they are still the latest, and tells what it has heard. */
function send({ method, path, headers, body }) {
  return new Promise(resolve => {
    const agent = agentOf(headers.Authorization);
    const kept = `${headers.Authorization} ${path}`;
    const known = { ...(tags.has(kept) && { 'If-None-Match': tags.get(kept) }), ...(state && { [STATE]: state }) };
    const begun = performance.now();
    let size = 0;
    const end = status => resolve({ status, size, took: performance.now() - begun });
    const options = { method, agent, timeout: PATIENCE };
    request(path, { ...options, headers: { 'Accept-Encoding': 'gzip, deflate', ...headers, ...known } })
      .on('timeout', function giveUp() {
        this.destroy();
      })
      .on('response', answer => {
        state = answer.headers[STATE];
        if (answer.headers.etag) tags.set(kept, answer.headers.etag);
        answer.on('data', part => {
          size += part.length;
        });
        answer.on('end', () => end(answer.statusCode));
        answer.on('error', () => end(0));
      })
      .on('error', () => end(0))
      .end(body);
  });
}

process.on('message', async requests => {
  const begun = performance.now();
  const answers = [];
  for (const one of requests) {
    const rest = begun + one.due - performance.now();
    if (rest > 0) await new Promise(resolve => setTimeout(resolve, rest));
    answers.push(send(one));
  }
  process.send(await Promise.all(answers));
});
