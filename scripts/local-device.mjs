/** The storage of a test browser whose device has chosen to play by itself, so that no role chooser covers the page. */
export const localDevice = address => ({
  cookies: [],
  origins: [{ origin: new URL(address).origin, localStorage: [{ name: 'vq.device-role', value: 'local' }] }],
});
