/** Drawings that stand beside a choice, in the colour of their text. They say nothing that the words do not. */
import { html, type Markup } from '../../core/markup';

/**
 * The index is the place, clockwise from the top: 20 stands at place 0, 1 at place 1, 5 at place
 * 19.
 */
const CLOCKWISE = [20, 1, 18, 4, 13, 6, 10, 15, 2, 17, 3, 19, 7, 16, 8, 11, 14, 9, 12, 5];
/**
 * Inner and outer radius of each bed, in units of the view box, which reaches 50 from the centre.
 * One unit stays free between rings, as from 25 to 26.
 */
const RINGS = { inner: [7, 25], treble: [26, 30], outer: [31, 44], double: [45, 49] } as const;

/** Which beds of the board are lit. */
export type LitBeds = (number: number, ring: keyof typeof RINGS, place: number) => boolean;

function bed(place: number, [from, to]: readonly [number, number]): string {
  const point = (radius: number, side: number) => {
    // A place is 18 degrees wide. Taking 1.5 / radius off each half leaves a gap of the same width
    // at every radius: 1.5 × π/10, about 0.47 a side, so about 0.94 between neighbours.
    const angle = (place + side * (0.5 - 1.5 / radius)) * (Math.PI / 10);
    // Angle 0 points up, because y grows downwards in an SVG; hence the minus before the cosine.
    return `${(radius * Math.sin(angle)).toFixed(1)} ${(-radius * Math.cos(angle)).toFixed(1)}`;
  };
  // The outer arc runs clockwise (sweep 1) and the inner one back (sweep 0), ending where the path
  // began.
  return `M${point(from, -1)}L${point(to, -1)}A${to} ${to} 0 0 1 ${point(to, 1)}L${point(from, 1)}A${from} ${from} 0 0 0 ${point(from, -1)}`;
}

export function boardPicture(isLit: LitBeds): Markup {
  const paths = { lit: '', light: '', dark: '' };
  CLOCKWISE.forEach((number, place) => {
    for (const ring of Object.keys(RINGS) as (keyof typeof RINGS)[]) {
      // All 80 beds are gathered into three paths, one for each opacity. Being lit goes before the
      // shade, which alternates by place: 20 is dark, 1 is light.
      paths[isLit(number, ring, place) ? 'lit' : place % 2 ? 'light' : 'dark'] += bed(place, RINGS[ring]);
    }
  });
  return html`
    <svg class="picture" viewBox="-50 -50 100 100" fill="currentColor" aria-hidden="true">
      <path d="${paths.dark}" opacity=".1"/>
      <path d="${paths.light}" opacity=".24"/>
      <path d="${paths.lit}"/>
      <circle r="6" opacity=".4"/>
      <circle r="3"/>
    </svg>`;
}

const blocks = (faint: string, full: string): Markup => html`
  <svg class="picture" viewBox="0 0 100 100" fill="none" stroke="currentColor" stroke-width="7" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">
    <path d="${faint}" opacity=".3"/>
    <path d="${full}"/>
  </svg>`;

export const PICTURES = {
  board: boardPicture((_number, ring, place) => (ring === 'double' || ring === 'treble') && place % 2 === 0),
  table: blocks('M8 39h2M26 39h52M8 61h2M26 61h38M8 83h2M26 83h22', 'M8 17h2M26 17h66'),
  bracket: blocks('M8 38h24V25M8 62h24v26H8M32 75h28V50', 'M8 12h24v13h28v25h32'),
  clock: blocks('M50 8a42 42 0 1 0 42 42', 'M50 8a42 42 0 0 1 42 42M50 28v22l15 10'),
  player: blocks('M14 90a36 30 0 0 1 72 0', 'M50 10a19 19 0 1 0 .1 0'),
  pair: blocks('M4 80a21 22 0 0 1 42 0M54 80a21 22 0 0 1 42 0', 'M25 22a13 13 0 1 0 .1 0M75 22a13 13 0 1 0 .1 0'),
  podium: blocks('M36 46H8v42h84V60H64', 'M36 88V14h28v74z'),
  code: blocks('M62 62h.1M88 62v13H75v13H62M88 88h.1', 'M12 12h26v26H12zM62 12h26v26H62zM12 62h26v26H12z'),
  sliders: blocks('M8 22h84M8 50h84M8 78h84', 'M66 11v22M30 39v22M54 67v22'),
};
