/** The owner's logo: one embedded picture, in the header of every section and on the scorer. */

import { ui660ApplyOwnerBranding } from '../../../page/brand/loading';
import { UI660_OWNER_LOGO_SIZE, UI661_DISPLAY_LOGO_CROP, VQ_HEADER_LOCKUP } from '../../../page/brand/pictures';
import type { Section } from '../../../shell/navigation/sections';
import { UI659_SECTIONS } from '../../../shell/navigation/sections';
import { showScorer } from '../../fixtures/games';
import { find, goTo, seenTexts, textOf, textsOf } from '../../fixtures/hands';
import { golfScores, sidesScore } from '../../fixtures/play';
import { published } from '../../fixtures/published';
import { each, leavesDocument, same } from '../../fixtures/records';
import { platform } from '../../harness/platform';
import type { Check } from '../../runner';
import { allOf, group, once } from '../../runner';
import type { Size } from '../frame';
import { PHONE, PHONE_SIDEWAYS, TABLET, TABLET_UPRIGHT } from '../frame';
import { boxOf, every, holdsContent, shown, whole, within } from '../measures';
import { atHand, lacking, offering, onScreen } from '../promises';
import type { Measure } from '../screens';
import { measured, pageScreen, scorerScreen } from '../screens';
import { scorerIsInherited, survivesTurning } from '../single-screen';
import { keptOnEverySection, navigatesEverySection } from './navigation';

const HEADER_LOGO = '#app-header [data-ui660-owner-logo-host]';
const SCORER_LOGO = '[data-vq-scorer-home] .ui660-scorer-logo';
/**
 * The page can be passed in because a measured screen may be another root than the live document,
 * which is the default.
 */
const pictureIn = (host: string, page: ParentNode = document) =>
  find<HTMLImageElement>(`${host} img.ui660-owner-logo`, page);

/**
 * Four conditions: one host at hand, the source exactly the lockup, the picture visible, and no
 * wordmark beside it. getAttribute compares the source as written, before the browser resolves it.
 */
const showsPicture =
  (host: string): Measure =>
  page =>
    atHand(host, 1)(page) &&
    pictureIn(host, page).getAttribute('src') === VQ_HEADER_LOCKUP &&
    shown(pictureIn(host, page)) &&
    lacking(`${host} [data-vq-brand-fallback]`)(page);
const headerLogoShown = showsPicture(HEADER_LOGO);

const home = pageScreen('home');
/**
 * Object.fromEntries forgets the key names, hence the cast. It holds only while UI659_SECTIONS
 * lists every Section; a section left out would give undefined under a type that denies it.
 */
const forSections = <Item>(make: (section: string) => Item) =>
  Object.fromEntries(UI659_SECTIONS.map(section => [section, make(section)])) as Record<Section, Item>;

export const ui660LogoProbe = forSections(section => onScreen(pageScreen(section), headerLogoShown));
/**
 * Built from the record's values, so a new section joins this check without an edit here.
 */
export const logoOnEverySection = allOf(...Object.values(ui660LogoProbe));
export const scorerShowsLogo = onScreen(scorerScreen('x01-501'), showsPicture(SCORER_LOGO));

/** The picture reports that it cannot be loaded. */
function givesWay(host: string): boolean {
  // Taken before the event, so the same element can be asked afterwards whether it was hidden.
  const picture = pictureIn(host);
  // dispatchEvent runs its listeners before it returns, so a wordmark they add synchronously can
  // be looked up on the next line. The picture's data stays intact; only the report of failure is
  // staged.
  picture.dispatchEvent(new Event('error'));
  const wordmark = find(`${host} [data-vq-brand-fallback]`);
  const reads = textsOf('strong > span', wordmark).join(' ') === 'VQ VANTOR LAB';
  // The wordmark must be visible and fit its host, and the picture must be hidden with an empty
  // alt, or its text could show beside the wordmark.
  return reads && shown(wordmark) && holdsContent(find(host)) && !shown(picture) && picture.alt === '';
}

/**
 * Each entry is a function, so going to the section waits until the check runs.
 */
const wordmarks = forSections(section => () => {
  goTo(section);
  return givesWay(HEADER_LOGO);
});
export const wordmarkOnFailure = (section: Section): Check => wordmarks[section];

export function scorerWordmarkOnFailure(): boolean {
  showScorer('x01-501');
  return givesWay(SCORER_LOGO);
}

/** A picture that comes bare, with a text of its own, and has nothing to show. */
export function barePictureGivesWay(): boolean {
  // The content of #main is replaced, so whatever page stood there is gone after this check.
  const host = find('#main');
  host.innerHTML = '<img alt="raw text">';
  const { img } = published.VqPhysicalUIHotfix.brandHost(host.firstChild);
  const reads = same(seenTexts('[data-vq-brand-fallback]', host), ['VQ VANTOR LAB']);
  // The failed class is expected on the picture's parent, #main itself, and the wordmark must be
  // the one fallback text seen.
  return host.matches('.vq-brand-failed') && reads && img.alt === '' && !shown(img);
}

export function failsQuietly(): boolean {
  // Counted before goTo, so earlier errors are not blamed on this check while those from opening
  // Home are. The platform's logged errors get no such allowance: there must be none.
  const errors = runtimeErrors().length;
  goTo('home');
  return givesWay(HEADER_LOGO) && runtimeErrors().length === errors && !platform.loggedErrors.length;
}

const runtimeErrors = (): string[] => published.VqNoScrollNavigationHotfix.runtimeErrors;
export const noRuntimeErrors = (): boolean => runtimeErrors().length === 0;

export function headerShowsLockup(): boolean {
  // A source without a comma leaves digits empty, so atob gets a string and not undefined.
  const [kind, digits = ''] = pictureIn(HEADER_LOGO).src.split(',');
  // atob yields one character per byte, so its length is the size of the decoded JPEG, not of the
  // longer base64 text.
  return kind === 'data:image/jpeg;base64' && atob(digits).length === published.VqExactOwnerLogoHotfix.logoBytes;
}

export function recordsDescribePicture(): boolean {
  const { naturalWidth: width, naturalHeight: height } = pictureIn(HEADER_LOGO);
  const records = [published.VqExactOwnerLogoHotfix, published.VqTabletFirstShellCorrection];
  // Both records must give the picture's natural size and carry the same hash, written as 64
  // lowercase hexadecimal digits.
  return each(
    records,
    ({ logoSize, logoSha }) =>
      same(logoSize, { width, height }) && /^[0-9a-f]{64}$/.test(logoSha) && logoSha === records[0].logoSha,
  );
}

/** What is brighter than this is artwork; the compression leaves a faint noise on the black. */
const CANVAS_NOISE = 48;
/**
 * Measuring at a quarter of each side leaves a sixteenth of the pixels to read; the bounds are
 * then exact only to steps of 4 pixels.
 */
const REDUCTION = 4;

/** The box around the artwork, in the picture's own pixels. */
function artworkBounds() {
  const picture = pictureIn(HEADER_LOGO);
  const [width, height] = [picture.naturalWidth / REDUCTION, picture.naturalHeight / REDUCTION];
  const canvas = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  canvas.drawImage(picture, 0, 0, width, height);
  const { data } = canvas.getImageData(0, 0, width, height);
  // Starts inside out, so the first bright pixel sets every edge. With none, right minus left is
  // minus infinity and the crop check fails.
  const bounds = { left: Infinity, top: Infinity, right: 0, bottom: 0 };
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    // Four bytes per pixel, of which alpha is ignored. The brightest channel decides: 48 is
    // skipped, 49 counts.
    if (Math.max(data[pixel * 4]!, data[pixel * 4 + 1]!, data[pixel * 4 + 2]!) <= CANVAS_NOISE) continue;
    // Back to full-size pixels: at a reduced width of 200, pixel 405 is column 5 of row 2, giving
    // x 20 and y 8.
    const [x, y] = [(pixel % width) * REDUCTION, Math.floor(pixel / width) * REDUCTION];
    // Rows are read from the top down, so the latest y is already the lowest and needs no
    // Math.max.
    Object.assign(bounds, {
      left: Math.min(bounds.left, x),
      top: Math.min(bounds.top, y),
      right: Math.max(bounds.right, x),
      bottom: y,
    });
  }
  return bounds;
}

export const cropHoldsArtwork =
  (record: string, member: string): Check =>
  () => {
    const { x, y, width, height } = published[record][member];
    const artwork = once(artworkBounds);
    // The artwork must span more than half the crop's width; otherwise a few stray bright pixels
    // would lie inside it and pass.
    return (
      artwork.right - artwork.left > width / 2 &&
      within(artwork, { left: x, top: y, right: x + width, bottom: y + height })
    );
  };

const EVERY_SIZE = [PHONE, PHONE_SIDEWAYS, TABLET_UPRIGHT, TABLET];
/**
 * The tolerance is on the ratio itself: against 2.00, a box of 2.01 passes and one of 2.03 fails.
 */
const hasRatio = (element: Element, { width, height }: Size) =>
  Math.abs(boxOf(element).width / boxOf(element).height - width / height) < 0.02;

/** The box has the proportions of the crop, and the picture behind it its own. */
export const logoIsUndistorted = measured(
  home,
  page =>
    headerLogoShown(page) &&
    hasRatio(find(HEADER_LOGO, page), UI661_DISPLAY_LOGO_CROP) &&
    hasRatio(pictureIn(HEADER_LOGO, page), UI660_OWNER_LOGO_SIZE),
  EVERY_SIZE,
);

/**
 * Rounded before comparing, so 163.6 counts as 164, but a whole pixel more or less fails.
 */
const logoIsWide = (at: Size, width: number) =>
  measured(
    home,
    every(HEADER_LOGO, whole, logo => Math.round(boxOf(logo).width) === width),
    [at],
  );
const wideOnPhone = logoIsWide(PHONE, 164);
/**
 * The upright tablet expects the wider logo, 260 against 230 lying down, so the two numbers are
 * not swapped.
 */
export const wideOnUprightTablet = logoIsWide(TABLET_UPRIGHT, 260);
export const wideOnTablet = logoIsWide(TABLET, 230);
export const logoIsLarge = allOf(wideOnPhone, wideOnTablet);

/**
 * The header has to be there first; without that, a missing header would pass for one free of
 * taglines.
 */
export const hasNoTagline = onScreen(
  home,
  offering('#app-header'),
  page => !/DARTS SCORING PLATFORM|LEAGUES · TOURNAMENTS/i.test(textOf('#app-header', page)),
);

export function logoTurns(): boolean {
  goTo('home');
  // After the turn the logo must still show, and applying the branding once more must leave the
  // document as it was.
  return survivesTurning(headerLogoShown) && leavesDocument(ui660ApplyOwnerBranding);
}

export const ownerLogo = group('V6.5.7 EXACT OWNER LOGO HOTFIX', {
  '01 Exact owner-supplied JPEG is the packaged logo': headerShowsLockup,
  '02 Owner asset identity is recorded': recordsDescribePicture,
  '03 Home uses the owner image': ui660LogoProbe.home,
  '04 Play uses the owner image': ui660LogoProbe.current,
  '05 Leagues uses the owner image': ui660LogoProbe.leagues,
  '06 Tournaments uses the owner image': ui660LogoProbe.tournaments,
  '07 Players uses the owner image': ui660LogoProbe.players,
  '08 Awards uses the owner image': ui660LogoProbe.achievements,
  '09 More uses the owner image': ui660LogoProbe.more,
  '10 One persistent component serves all seven sections': keptOnEverySection(`${HEADER_LOGO} img`),
  '11 Scorer uses the same owner image': scorerShowsLogo,
  '12 Text fallback is not the primary design': allOf(ui660LogoProbe.home, wordmarks.home),
  '13 Secondary taglines are absent from normal branding': hasNoTagline,
  '14 Duplicate product footer is removed': onScreen(home, offering('#nav'), lacking('.creator')),
  '15 Phone portrait logo is materially enlarged': wideOnPhone,
  '16 Phone landscape logo is explicitly sized': logoIsWide(PHONE_SIDEWAYS, 210),
  '17 Tablet portrait logo is prominent': wideOnUprightTablet,
  '18 Tablet landscape logo is prominent': wideOnTablet,
  '19 Source aspect ratio is preserved': logoIsUndistorted,
  '20 No logo distortion rule exists': logoIsUndistorted,
  '21 Empty black canvas is cropped without cropping artwork': cropHoldsArtwork('VqExactOwnerLogoHotfix', 'crop'),
  '22 Mandatory branding is local and offline': headerShowsLockup,
  '23 Broken image and raw alt text are suppressed': wordmarks.home,
  '24 Rotation reapplies branding without state mutation': logoTurns,
  '25 V6.5.6 application shell remains inherited': navigatesEverySection,
  '26 V6.5.3 scorer remains inherited': scorerIsInherited,
  '27 Teams remain inherited': sidesScore,
  '28 Golf remains inherited': golfScores,
  '29 Runtime errors remain zero': noRuntimeErrors,
});
