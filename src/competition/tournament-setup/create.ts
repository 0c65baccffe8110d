/** From the draft to a stored tournament. */
import { enteredDay } from '../../core/clock';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { venuePlaces } from '../../domain/nights/shared-night';
import { attemptStart } from '../../domain/open-play';
import { newStagedEvent } from '../../domain/tournaments/creation';
import { v32ImageSource } from '../../page/pictures/image-source';
import { drawNewField, tournamentDraft, v50SelectedPlayerIds } from './draft';

/** Who adds to a new tournament before it is saved. */
export const creationSteps = { registration: (_event: TournamentRecord): void => {} };

/** Back from the new tournament leads to where the wizard was opened, not to the start of a second one. */
function leaveWizard(): void {
  state.ui.page = state.ui.tournamentLeague ? 'leagues' : 'tournaments';
  ops.v48ReplaceHistorySnapshot?.();
}

/** Stores it and shows its page, or throws what stands in the way and stores nothing. */
export function v50CreateTournament(): TournamentRecord {
  venuePlaces.vq22NewEventWarning();
  drawNewField();
  const { name, date, logoData, seeding, v50DraftSeed, v50DraftStages } = tournamentDraft;
  const event = newStagedEvent({
    name,
    date: enteredDay(date),
    leagueId: state.ui.tournamentLeague,
    logoData: v32ImageSource(logoData),
    playerIds: v50SelectedPlayerIds(),
    seedOrder: v50DraftSeed,
    seeding,
    stages: v50DraftStages,
  });
  const { tournaments = [] } = state;
  attemptStart(
    () => {
      state.tournaments = [...tournaments, event];
      leaveWizard();
      Object.assign(state.ui, { tournamentId: event.id, page: 'tournament-detail' });
      creationSteps.registration(event);
    },
    () => Object.assign(state, { tournaments }),
  );
  return event;
}
