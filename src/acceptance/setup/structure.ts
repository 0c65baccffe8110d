/** The frame of the shared setup, its one draft, and the options of X01. */
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import { gameCatalog } from '../../domain/games/catalogue';
import { m14SetX01CustomScore, m14SetX01Option, m14X01CompatibilityGameId } from '../../games/x01/setup/options';
import { m14RenderX01Options } from '../../games/x01/setup/step';
import { m14PreviewAdapter } from '../../setup/adapters';
import {
  m14ChangeSetupDraft,
  m14CreateSetupDraft,
  m14EnsureSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
} from '../../setup/draft/draft';
import { startGame } from '../fixtures/games';
import { count, fill, has, tap, textsOf, valuesOf } from '../fixtures/hands';
import { CONTINUE, openDraft, START, sidesOf, x01Draft } from '../fixtures/open-draft';
import { type Published, published } from '../fixtures/published';
import { callsOf, each, leavesDocument, same, versionIsCurrent } from '../fixtures/records';
import { inSharedShell, scorerMarkup, TARGET_BODY, X01_BODY } from '../fixtures/scorer-markup';
import { allOf, group } from '../runner';
import { openFreshSetup } from './probes';

const options = () => m14EnsureSetupDraft().gameOptions;
const optionButton = (key: string, value = '') =>
  `[data-m14-x01-option="${key}"]${value && `[data-m14-x01-value="${value}"]`}`;

/** Nothing is saved or started by the work, and the document is as before. */
export function staysInDraft(work: () => unknown): boolean {
  const [saves, starts] = [callsOf('save'), callsOf('startMatch')];
  return leavesDocument(work) && saves.length + starts.length === 0;
}

export function fiveSteps(): boolean {
  openFreshSetup();
  return (
    same(valuesOf('data-m14-step'), ['1', '2', '3', '4', '5']) &&
    same(textsOf('[data-m14-step] .m14-step-label'), ['GAME', 'OPTIONS', 'MODE', 'PLAYERS', 'TURN ORDER'])
  );
}

export const scorersShareShell = (): boolean =>
  inSharedShell(scorerMarkup(startGame('x01-501')), X01_BODY) &&
  inSharedShell(scorerMarkup(startGame('cricket-standard')), TARGET_BODY);

/** The score that is tapped stands in the draft's options, and the game starts with it. */
export function startingScoreOwner(): boolean {
  openDraft(x01Draft(), 2);
  tap(optionButton('startingScore', '301'));
  const draft = m14EnsureSetupDraft();
  const chosen = same(
    [draft.game, options().startingScore, m14X01CompatibilityGameId(draft)],
    ['x01-501', 301, 'x01-301'],
  );
  tap(CONTINUE, CONTINUE, CONTINUE, START);
  return chosen && same(state.nights[0]?.matches[0]?.engine?.remaining, { A1: 301, C1: 301 });
}

export const structureHolds = allOf(fiveSteps, scorersShareShell);

function walksInOneShell(): boolean {
  openDraft(x01Draft(), 1);
  const shells: number[] = [];
  const untouched = staysInDraft(() => {
    for (let step = 1; step < 5; step += 1) {
      tap(CONTINUE);
      shells.push(count('[data-m14-setup-shell]'));
    }
  });
  return untouched && same(shells, [1, 1, 1, 1]) && has(`${START}:enabled`);
}

function oneDraft(): boolean {
  const { changeSetupDraft, readSetupDraft } = published.VqM14ASetupPreview;
  m14SetupUi.draft = x01Draft(sidesOf('A1 | C1'));
  changeSetupDraft('players', ['A1']);
  const { players, teams } = m14SetupUi.draft;
  const written = same([players, teams], [['A1'], []]) && same(readSetupDraft(), m14SetupUi.draft);
  m14ResetSetupDraft();
  return written && same(m14SetupUi.draft, m14CreateSetupDraft());
}

function launchersInPlace(): boolean {
  const bindings = published.VqM16BConvergence.productionBindings();
  return (
    ['startMatch', 'startCasual', 'complete', 'render'].every(name => bindings[name] === true) &&
    (Vq as Published).Competition.Casual.authoritative === true
  );
}

function choosesGame(): boolean {
  openFreshSetup();
  return staysInDraft(() => tap('[data-m14-game-id="x01-301"]')) && m14EnsureSetupDraft().game === 'x01-301';
}

export const setupShell = group('M1.4A SHARED SELECT-A-GAME SETUP SHELL', {
  '01 one shared setup shell owner': walksInOneShell,
  '02 exactly five setup steps exist': fiveSteps,
  '03 setup step order is GAME OPTIONS MODE PLAYERS TURN ORDER': fiveSteps,
  '04 one ephemeral setup draft owner exposes centralized API': oneDraft,
  '05 preview cannot create a real match': walksInOneShell,
  '06 setup draft is non-persistent and State 11/storage schema are untouched': allOf(
    walksInOneShell,
    versionIsCurrent,
  ),
  '07 existing normal launcher functions are unmodified': launchersInPlace,
  '08 Step 1 game selection changes only ephemeral setup draft': choosesGame,
  '10 M1.3E scorer-family architecture lock remains present': scorersShareShell,
});

function oneAdapter(): boolean {
  return each(gameCatalog('x01'), ([game]) => {
    const [adapter, draft] = [m14PreviewAdapter(game), x01Draft({ game })];
    return adapter?.family === 'x01' && adapter.optionsRenderer?.(draft) === m14RenderX01Options(draft);
  });
}

function optionsStayInDraft(): boolean {
  m14SetupUi.draft = x01Draft();
  const untouched = staysInDraft(() => [m14SetX01Option('inMode', 'double'), m14SetX01CustomScore('601')]);
  return untouched && same([options().inMode, options().startingScore], ['double', 601]);
}

const RULES = 'straight double master';
const OFFERED = {
  startingScore: '301 501 701 1001 custom',
  inMode: RULES,
  outMode: RULES,
  inputMode: 'round dart',
  roundLimit: '0 10 12 15 20 25 30',
};

function offersSupportedChoices(): boolean {
  openDraft(x01Draft(), 2);
  const wanted = Object.entries(OFFERED).flatMap(([key, values]) => values.split(' ').map(value => [key, value]));
  const values = valuesOf('data-m14-x01-value');
  return same(
    valuesOf('data-m14-x01-option').map((key, place) => [key, values[place]]),
    wanted,
  );
}

function customScoreGates(): boolean {
  openDraft(x01Draft(), 2);
  tap(optionButton('startingScore', 'custom'));
  const goesOn = (typed: string) => {
    fill('[data-m14-x01-custom]', typed);
    return has(`${CONTINUE}:enabled`);
  };
  return same(['100', '101', '1501', '1502'].map(goesOn), [false, true, true, false]);
}

function backKeepsOptions(): boolean {
  openDraft(x01Draft(), 2);
  tap(optionButton('outMode', 'master'));
  const before = options();
  tap('[data-m14-back]', CONTINUE);
  return same(options(), before) && has(`${optionButton('outMode', 'master')}[aria-pressed="true"]`);
}

function otherGameClearsOptions(): boolean {
  m14SetupUi.draft = x01Draft();
  const { game, gameOptions } = m14ChangeSetupDraft('game', 'cricket-standard');
  return game === 'cricket-standard' && gameOptions.scoringMode === 'scoring' && !('outMode' in gameOptions);
}

function optionsKeepPlayers(): boolean {
  m14SetupUi.draft = x01Draft();
  return m14SetX01Option('inMode', 'double') && same(m14SetupUi.draft.players, ['A1', 'C1']);
}

export const x01Options = group('M1.4B X01 OPTIONS REFERENCE ADAPTER', {
  '01 every X01 catalogue choice resolves to one reference setup adapter': oneAdapter,
  '02 X01 options use only the shared setup draft owner': optionsStayInDraft,
  '03 canonical starting score is draft.gameOptions.startingScore': startingScoreOwner,
  '04 Step 2 exposes only source-supported X01 choices': allOf(offersSupportedChoices, customScoreGates),
  '05 X01 validation gates Continue': customScoreGates,
  '06 Back and Forward preserve valid X01 option state': backKeepsOptions,
  '07 changing Game invalidates X01-specific options': otherGameClearsOptions,
  '08 X01 option changes preserve selected Players': optionsKeepPlayers,
  '10 M1.4A structure and M1.3E scorer locks remain intact': structureHolds,
});
