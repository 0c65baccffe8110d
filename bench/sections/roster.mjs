// From a key in the roster's search to the painted list, with 300 players and a season's document.
import { brakeOf, load, median, openWith, SLOWDOWNS, timeRow } from '../tools.mjs';

/**
 * Twenty first names times fifteen last names give exactly 300 different pairs, so a higher count
 * would run past the end of LAST. The count must also be even, since half of it is the number of
 * photos.
 */
const PLAYERS = 300;
const ROUNDS = 5;
const LIMIT = 50;
const FIRST = 'Alan Bella Carl Dana Eli Fay Gus Hanna Ivan Jo Kai Lena Max Nina Omar Pia Ray Sara Tom Una'.split(' ');
const LAST = 'Adams Baker Chen Diaz Evans Frost Gray Hall Ito Jones King Lane Mason Novak Owen'.split(' ');

/** Runs in the page: photos that differ, and weigh about what a portrait does. */
function makePhotos(count) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 256, height: 256 });
  const surface = canvas.getContext('2d');
  return Array.from({ length: count }, (_, photo) => {
    for (let patch = 0; patch < 30; patch += 1) {
      // Hue and position follow from both counters: patch 1 of photo 2 has hue 2 × 31 + 47 = 109
      // and its corner at 15, 57. Each photo therefore differs, yet every run draws the same ones.
      surface.fillStyle = `hsl(${photo * 31 + patch * 47} 40% 50%)`;
      surface.fillRect(((patch * 53 + photo) % 256) - 40, ((patch * 97) % 256) - 40, 110, 110);
    }
    return canvas.toDataURL('image/jpeg', 0.82);
  });
}

async function rosterDocument() {
  const { documents } = await load('/bench/season.ts');
  const { aPlayer } = await load('/src/testing/documents.ts');
  const { empty, season } = documents();
  // Opened only to borrow a browser's canvas, which Node lacks; the page is closed before the
  // roster is built.
  const studio = await openWith(empty);
  const photos = await studio.evaluate(makePhotos, PLAYERS / 2);
  await studio.close();
  const document = JSON.parse(season);
  // Players of the season come first and keep their other fields, and aPlayer fills the remaining
  // places. Place 21 becomes Bella Baker, as 21 % 20 is 1 and 21 / 20 rounds down to 1. Even
  // places get a photo, so place 4 takes photos[2].
  document.players = Array.from({ length: PLAYERS }, (_, place) => ({
    ...(document.players[place] ?? aPlayer(`player_${place}`)),
    realName: `${FIRST[place % FIRST.length]} ${LAST[Math.floor(place / FIRST.length)]}`,
    photoData: place % 2 ? '' : photos[place / 2],
    countryFrom: 'GB',
  }));
  Object.assign(document.ui, { page: 'players', nightMatchId: null });
  return JSON.stringify(document);
}

/** Runs in the page: the field holds this text after one more key. */
async function measureKey(text) {
  const field = document.getElementById('player-search');
  const begun = performance.now();
  field.value = text;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // The timeout is set inside the frame callback, so it fires after that frame's rendering and the
  // time includes layout and paint.
  await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - begun;
}

export default async function measureRoster() {
  const text = await rosterDocument();
  const page = await openWith(text);
  const slowTo = await brakeOf(page);
  for (const slowdown of SLOWDOWNS) {
    await slowTo(slowdown);
    // The empty text comes last: it is timed as a key too, and brings back the full list before
    // the next round types its first letter.
    const times = new Map(['a', 'al', 'ala', ''].map(typed => [typed, []]));
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const [typed, taken] of times) taken.push(await page.evaluate(measureKey, typed));
    }
    console.log(`${PLAYERS} players (${(text.length / 1e6).toFixed(2)} MB), processor at 1/${slowdown}:`);
    // The median of five rounds is taken for each text, and the slowest of those four medians is
    // the figure.
    timeRow('slowest key to the painted list', Math.max(...[...times.values()].map(median)), LIMIT, slowdown);
  }
  await page.close();
}
