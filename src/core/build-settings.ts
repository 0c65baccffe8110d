/** Where the league's service is. Each setting is fixed when the page is built, by the environment variable named. */

/** Empty for a page that was opened as a file. */
const ownOrigin = (): string => (/^https?:$/.test(globalThis.location?.protocol ?? '') ? location.origin : '');

const address = (set: string | undefined): string => (set ? set.replace(/\/+$/, '') : ownOrigin());

/** Addresses end without a slash, and are empty where there is none. */
export const buildSettings = {
  baseAddress: address(import.meta.env.VQ_BASE_ADDRESS),
  portalAddress: address(import.meta.env.VQ_PORTAL_ADDRESS),
  websiteAddress: address(import.meta.env.VQ_WEBSITE_ADDRESS),
  publishableKey: String(import.meta.env.VQ_PUBLISHABLE_KEY ?? ''),
  apiFunction: String(import.meta.env.VQ_API_FUNCTION || 're-dev-ire'),
};
