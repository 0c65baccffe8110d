/** What a harness or the console finds of league nights on `window`. */
import { vq116ChangeNight } from '../../competition/night/administration';
import { ui652LeagueAction, ui652RunLeagueAction } from '../../competition/night/next-action';
import { vq46GroupsModal } from '../../competition/night/planning/groups-dialog';
import { vq46SheetModal } from '../../competition/night/planning/scoresheet-dialogs';
import { m15dR3AddPlayerModal } from '../../competition/night-setup/controls';
import { m15dR3PlanFromDraft, m15dR4TeamSetupFromDraft } from '../../competition/night-setup/conversion';
import { m15dR3Generate } from '../../competition/night-setup/generate';
import { m15dR3StageStatus } from '../../competition/night-setup/readiness';
import { m15dR3ShellMarkup } from '../../competition/night-setup/screen';
import { m15dR3OpenStage, m15dR3OwnerLock } from '../../competition/night-setup/stage-setup';
import { m15dR3Reset, m15dR3Ui } from '../../competition/night-setup/state';
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import type { MatchRecord, NightRecord } from '../../data/records';
import { vq46MakeFinal } from '../../domain/nights/group-final';
import { vq46GroupRows, vq46ValidateGroups } from '../../domain/nights/groups';
import { fixtureState } from '../../domain/nights/progress';
import { VqNightScheduling } from '../../domain/nights/scheduling';
import { vq46SheetDefault, vq46SheetPlans, vq46SheetValidate } from '../../domain/nights/scoresheet/lineup';
import { vq46SheetTotals } from '../../domain/nights/scoresheet/scoresheet';
import { M15D_R3_MILESTONE, m15dR4TeamMatchFromPlan } from '../../domain/nights/stages/matches';
import { dartRefusal, enterDart } from '../../games/x01/entry';
import { vq46AutoOpen } from '../../games/x01/opening';
import { enterX01Dart } from '../../games/x01/play';
import { vq46RestartLeg } from '../../match-end/again/replay-leg';
import { ui652BrandHost } from '../../page/brand/loading';
import { M15D_R3_ALLOWED_GAMES } from '../../setup/stage-policy';

/**
 * Enters one dart in one of two ways, chosen by `persist`. Left out, `persist` is true, so a call
 * with four arguments does just what `enterX01Dart` does. The answer is what the chosen way
 * returns, or false when the dart is refused beforehand.
 */
function teamDart(
  night: NightRecord | null,
  match: MatchRecord,
  ring: string,
  number: string | number,
  persist = true,
) {
  if (persist) return enterX01Dart(night, match, ring, number);
  // `enterDart` is called directly here, so the refusal has to be asked for first: when
  // `dartRefusal` gives one, `&&` stops and the dart is not entered.
  return !dartRefusal(match) && enterDart(night, match, ring, number);
}

/**
 * The outer keys are the names for `window`. A member written as a plain reference is fixed when
 * this module loads, and exchanging it on the published object leaves the application's own
 * imports as they were.
 */
export const nightNames = {
  VqNightScheduling,
  VqNightControls7116: {
    change: vq116ChangeNight,
    // Looked up on `ops` at the call and not at load, so an editor that is put there or exchanged
    // later is the one that opens.
    teamEditor: (night: NightRecord, number: number) => ops.vq116TeamStageEditor(night, number),
  },
  VqLeagueNightUpgrade: {
    version: 'V6.5.46',
    restartLeg: vq46RestartLeg,
    groupRows: vq46GroupRows,
    makeFinal: vq46MakeFinal,
    validateGroups: vq46ValidateGroups,
    openGroups: vq46GroupsModal,
    fixtureState,
    sheetDefault: vq46SheetDefault,
    sheetValidate: vq46SheetValidate,
    sheetPlans: vq46SheetPlans,
    sheetTotals: vq46SheetTotals,
    autoOpen: vq46AutoOpen,
    teamDart,
    openSheet: vq46SheetModal,
    // A getter reads the imported binding at every access, so it follows `m15dR3Ui` even if its
    // module assigns a new object. Spreading this group into another object would freeze the value
    // of that moment. There is no setter: assigning to `setup` throws in strict code.
    get setup() {
      return m15dR3Ui;
    },
    openAddPlayer: m15dR3AddPlayerModal,
    generate: m15dR3Generate,
  },
  VqM15DR3LeagueShell: {
    milestone: M15D_R3_MILESTONE,
    stateVersion: STATE_VERSION,
    ui: m15dR3Ui,
    allowedGames: M15D_R3_ALLOWED_GAMES,
    owners: m15dR3OwnerLock,
    reset: m15dR3Reset,
    // Gives the markup as a plain string, so a caller can compare or insert it without knowing the
    // markup type.
    render: () => String(m15dR3ShellMarkup()),
    openStage: m15dR3OpenStage,
    stageStatus: m15dR3StageStatus,
    planFromDraft: m15dR3PlanFromDraft,
    generate: m15dR3Generate,
  },
  VqM15DR4LeagueTeams: {
    milestone: 'M1.5D-R4-league-teams-shell-density',
    stateVersion: STATE_VERSION,
    sharedOwners: m15dR3OwnerLock,
    teamPlan: m15dR4TeamSetupFromDraft,
    teamMatch: m15dR4TeamMatchFromPlan,
  },
  VqPhysicalUIHotfix: {
    milestone: 'V6.5.2 PHYSICAL UI HOTFIX',
    stateVersion: STATE_VERSION,
    leagueAction: ui652LeagueAction,
    runLeagueAction: ui652RunLeagueAction,
    brandHost: ui652BrandHost,
    styleId: 'vq-brand-style',
  },
};
