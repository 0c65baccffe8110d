/** `VqRegistration`: tablets, phones and players come in by a code. */
import { creationSteps } from '../../competition/tournament-setup/create';
import { buildSettings } from '../../core/build-settings';
import { neighbour } from '../../core/neighbours';
import { styleSheet } from '../../core/styles';
import { settleSteps } from '../../data/save';
import { backLayers } from '../../page/layers';
import { isTransportFailure } from '../../sync/backend/failure';
import { m31CreateLink } from './code-screen';
import { m31Parse, signupLink } from './links';
import { m31Close, m31Dialog, m31Error, overlay, overlayState } from './overlay';
import { m31Open } from './portal';
import { m31Join, m31Receive } from './receive';
import { accountScope, forgetRegistrations, getData, m31Refresh } from './records';
import css from './registration.css?inline';
import { m31UseRoster } from './roster';
import { bindNewTournament, forgetLeftTournamentForm, onLeagueGenerated } from './signups';

styleSheet('vq-registration-style', 'screens', css);

export const VqRegistration = {
  version: 'V6.5.31',
  portal: buildSettings.portalAddress,
  open: m31Open,
  close: () => m31Close(),
  join: m31Join,
  receive: m31Receive,
  parse: m31Parse,
  refresh: m31Refresh,
  getData,
  createLink: m31CreateLink,
  useRoster: m31UseRoster,
  onLeagueGenerated,
};

declare module '../../core/neighbours' {
  interface Neighbours {
    VqRegistration: typeof VqRegistration;
  }
  interface NativeBridge {
    scanRegistrationCode?(): unknown;
    /** The link that the app was opened with, once. */
    takeRegistrationLink?(): unknown;
  }
}

creationSteps.registration = bindNewTournament;
settleSteps.signupForm = forgetLeftTournamentForm;
backLayers.registration = () => {
  const open = overlay() !== null;
  if (open) neighbour('VqRegistration')?.close();
  return open;
};

/** Who has opened the page by a link has nothing else before them that would tell why it leads nowhere. */
function showRefusal(error: unknown): void {
  m31Error(error);
  if (overlay()) return;
  m31Dialog('Registration', null);
  m31Error(error);
}

const receiveLater = (text: unknown, refused = showRefusal) =>
  queueMicrotask(() => void m31Receive(String(text ?? '')).catch(refused));

/** The page is its own signup portal. The code leaves the address, and so the browser's history, once it was answered. */
function takeSignupFromAddress(): void {
  const code = /^#p=(.*)$/.exec(location.hash)?.[1];
  if (code === undefined) return;
  const setAddress = (hash: string) =>
    history.replaceState(history.state, '', location.pathname + location.search + hash);
  setAddress('');
  receiveLater(signupLink(code), error => {
    showRefusal(error);
    if (!isTransportFailure(error)) return;
    // Loading the page again tries again, unless the screen has been closed.
    setAddress(`#p=${code}`);
    const { stop } = overlayState;
    overlayState.stop = () => {
      stop();
      setAddress('');
    };
  });
}

function watchAccount(): void {
  let seen = accountScope();
  window.addEventListener('vq:session-change', () => {
    if (seen === accountScope()) return;
    seen = accountScope();
    m31Close();
    forgetRegistrations();
  });
}

export function startRegistration(): void {
  watchAccount();
  window.addEventListener('vq-registration-scan', event => {
    const { value, cancelled } = (event as CustomEvent<{ value?: string; cancelled?: boolean } | null>).detail ?? {};
    if (!cancelled) receiveLater(value, m31Error);
  });
  window.addEventListener('hashchange', takeSignupFromAddress);
  takeSignupFromAddress();
  const handedOver = neighbour('VqNative')?.takeRegistrationLink?.();
  if (handedOver) receiveLater(handedOver);
}
