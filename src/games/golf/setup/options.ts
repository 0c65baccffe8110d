/** The one option of Golf, its course, and the two forms it is chosen in. */
import { flag, html, type Markup } from '../../../core/markup';
import { choice } from '../../../page/kit';
import type { Validation } from '../../../setup/adapters';
import type { GameOptions, SetupDraft } from '../../../setup/draft/draft';
import { panelHead, validationLine } from '../../../setup/steps/panel';
import { GOLF_COURSES, type GolfFormatInfo, v44GolfFormat, v44GolfFormatInfo } from '../rules/courses';

/**
 * Makes a new object on each call, so drafts do not share one.
 */
export const m15cGolfDefaultOptions = (): GameOptions => ({ golfFormat: '18' });

/** A missing course is the whole one; an unknown one is wrong. */
export function m15cGolfValidation(options?: GameOptions | null): Validation & { golfFormat: string } {
  // Using || also turns an empty string into the whole course, which ?? would let through.
  const given = String(options?.golfFormat || '18');
  const golfFormat = v44GolfFormat(given);
  // A known key comes back from v44GolfFormat unchanged, so any difference means the course was
  // unknown: "9" does not come back as "9" and is refused. Only the untouched input can tell, as
  // the answer itself is a known course either way.
  const valid = given === golfFormat;
  return { valid, errors: valid ? [] : ['Choose Front 9, Back 9, or 18 Holes.'], golfFormat };
}

/**
 * Shared by the setup panel and the form chooser, so both word a range alike: 10 and 18 give
 * "Holes 10–18".
 */
const holesOf = ({ start, end }: GolfFormatInfo) => `Holes ${start}–${end}`;

/**
 * Draws the OPTIONS panel from the draft. The choices change nothing themselves; each carries its
 * key in data-m15c-golf-format, which the click handler in the setup step writes back to the
 * draft.
 */
export function m15cGolfOptionsRenderer(draft: SetupDraft): string {
  const validation = m15cGolfValidation(draft.gameOptions);
  // With an invalid course no choice is marked, as marking the fallback would suggest that it had
  // been picked.
  const course = (info: GolfFormatInfo) =>
    choice(
      html`<strong>${info.label.toUpperCase()}</strong> <small>${holesOf(info)}</small>`,
      validation.valid && info.key === validation.golfFormat,
      html`data-m15c-golf-format="${info.key}"`,
    );
  // The result is turned into a plain string, the type this renderer promises, while the chooser
  // below stays Markup to be placed in a larger form.
  return String(html`
    <div class="m14-panel golf-options" data-m15c-golf-options>
      ${panelHead(
        'PARTY FAMILY',
        'DARTS GOLF OPTIONS',
        'Choose the existing course length. Double, Hole-in-One, hole progression and playoff rules remain unchanged.',
      )}
      <section class="choice-group">
        <h3>COURSE</h3>
        <p class="note">Every selected Player completes the same numbered hole before play advances.</p>
        <div class="choices" role="group" aria-label="COURSE">${GOLF_COURSES.map(course)}</div>
      </section>
      ${validationLine(validation, html``, `${v44GolfFormatInfo(validation).label} is ready.`)}
    </div>`);
}

/** The courses as fields of a form, for the stages of a league night. */
export const v44GolfFormatChooser = (name = 'golf-format', selected: unknown = '18'): Markup => html`
  <div class="golf-courses" role="radiogroup" aria-label="COURSE">
    ${GOLF_COURSES.map(
      info => html`
        <label class="tick-box">
          <input type="radio" name="${name}" value="${info.key}"${flag('checked', info.key === v44GolfFormat(selected))}>
          <span><strong>${info.label}</strong> <small>${holesOf(info)}</small></span>
        </label>`,
    )}
  </div>`;
