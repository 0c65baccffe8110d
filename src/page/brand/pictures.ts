/** The application's own pictures. They are part of the page, so none is ever fetched. */
import emblem from '../../../branding/league-emblem.webp?inline';
import lockup from '../../../branding/logo-dark-approved.jpg?inline';
import logo from '../../../branding/product-logo.webp?inline';
import mark from '../../../branding/product-mark.webp?inline';

/** Also the logo of a tournament that has none. */
export const VQ_LOGO = logo;
export const VQ_MARK = mark;
export const VQ_HEADER_LOCKUP = lockup;
export const VQ_FOOTER_LOCKUP = lockup;
export const UI661_DISPLAY_LOGO = lockup;
/** The logo of a league that has none. */
export const WD_LOGO = emblem;

/** A wordmark stands in for these when they cannot be shown. */
export const isBrandPicture = (source: string | null): boolean =>
  [VQ_LOGO, VQ_MARK, VQ_HEADER_LOCKUP, VQ_FOOTER_LOCKUP].includes(source ?? '');

export const UI660_OWNER_LOGO_SIZE = Object.freeze({ width: 1536, height: 1024 });
export const UI661_DISPLAY_LOGO_SIZE = UI660_OWNER_LOGO_SIZE;
/** Where the artwork lies on the lockup's canvas: with a wide margin, and as it is shown. */
export const UI660_OWNER_LOGO_CROP = Object.freeze({ x: 314, y: 336, width: 890, height: 273 });
export const UI661_DISPLAY_LOGO_CROP = Object.freeze({ x: 326, y: 346, width: 866, height: 253 });

const digits = lockup.slice(lockup.indexOf(',') + 1);
export const UI660_OWNER_LOGO_BYTES = Math.floor((digits.replaceAll('=', '').length * 3) / 4);

/** The lockup's SHA-256 digest, worked out by the build. */
export const UI660_OWNER_LOGO_SHA: string = import.meta.env.OWNER_LOGO_SHA;
