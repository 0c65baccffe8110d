/** GENERATE NIGHT: the ready stages become exactly one night, or none. */
import { messageOf } from '../../core/errors';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { isBoardDevice } from '../../domain/nights/shared-night';
import { attemptStart } from '../../domain/open-play';
import { m15dR3AllReady } from './readiness';
import { m15dR3Ui, poolSuffices } from './state';

/**
 * Gives the first reason that applies, or null if the night may be created.
 */
function refusal(): string | null {
  if (isBoardDevice()) {
    return 'Choose Score on this device, or connect a board tablet and refresh. Board tablets cannot create nights.';
  }
  if (!poolSuffices()) return 'Select at least two Night Players before generating the League Night.';
  return m15dR3AllReady() ? null : 'Complete every Stage before generating the League Night.';
}

function createNight(): NightRecord {
  const { date, stages } = m15dR3Ui;
  const nightType = m15dR3Ui.nightType === 'league-event' ? 'league-event' : 'league';
  // The plans are taken to be there because refusal has just asked m15dR3AllReady.
  const plans = stages.map(slot => slot.plan!);
  const before = state.nights.length;
  const night = ops.startNight(date, plans, { ...m15dR3Ui, nightType });
  // The list of nights has to be longer by exactly one: from 4 to 5, say. Anything else throws
  // inside attemptStart.
  if (!night || state.nights.length !== before + 1) throw new Error('League Night was not generated exactly once.');
  // This runs while the scope key is still in the setup; m15dR3Generate deletes it afterwards. A
  // neighbour that is not there is passed over.
  if (night.scoringLocation !== 'device') {
    neighbour('VqRegistration')?.onLeagueGenerated?.(night, m15dR3Ui.registrationScopeKey);
  }
  return night;
}

function refuse(message: string): false {
  m15dR3Ui.error = message;
  ops.renderApp();
  return false;
}

/** On failure the setup is as it was, with the reason in its error line. */
export function m15dR3Generate(): NightRecord | false {
  // A second call while one is running ends here without a message, so it cannot make another
  // night.
  if (!m15dR3Ui.active || m15dR3Ui.generating) return false;
  const refused = refusal();
  if (refused) return refuse(refused);
  m15dR3Ui.generating = true;
  try {
    const night = attemptStart(createNight);
    // Reached only if attemptStart did not throw, so a failure leaves the setup active and the
    // scope key in place for another try.
    Object.assign(m15dR3Ui, { active: false, editingStage: null, error: '' });
    delete m15dR3Ui.registrationScopeKey;
    return night;
  } catch (error) {
    return refuse(messageOf(error));
  } finally {
    // Runs after a success and after a failure alike. If the flag stayed, every later call would
    // be turned away at the top.
    delete m15dR3Ui.generating;
  }
}
