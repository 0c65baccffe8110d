/** "Competition Accent", for the editors of leagues and tournaments. Its buttons need no wiring by the editor. */
import { onClick } from '../../core/controls';
import { flag, html, type Markup } from '../../core/markup';
import type { AccentOverride, League, TournamentRecord } from '../../data/records';
import { a63NormalizeOverride, a63Preset } from '../../domain/accent/accent';
import { a63ResolveLeagueAccent, a63ResolveTournamentAccent } from '../../domain/accent/resolved';
import { leagueById } from '../../domain/leagues';
import { choice, listRow } from '../../page/kit';
import { v32ImageSource } from '../../page/pictures/image-source';
import { a63OpenLogoCandidates, a63OpenPresetPicker } from './accent-dialogs';
import { type AccentOwner, OWNER_NOUN, type OwnerKind, storeOverride } from './accent-owners';
import { swatch } from './presets';

const USE_GLOBAL = 'Use Global Vq Accent';

const parentName = ({ leagueId }: AccentOwner) => leagueById(leagueId)?.name ?? 'League';

function a63OverrideLabel(override: AccentOverride | null, tournament: boolean, owner: AccentOwner): string {
  if (override?.kind === 'preset') return a63Preset(override.presetId).label;
  if (override?.kind === 'color') return `${override.source === 'logo' ? 'Logo' : 'Custom'} · ${override.color}`;
  if (override || !tournament) return USE_GLOBAL;
  return `Inherit ${owner.leagueId ? parentName(owner) : 'Global'} accent`;
}

function inheritChoices(kind: OwnerKind, owner: AccentOwner, override: AccentOverride | null): Markup {
  if (kind === 'league') return choice(USE_GLOBAL, !override, html`data-a63-league-global="${owner.id}"`);
  const inherit = owner.leagueId ? `Inherit from ${parentName(owner)}` : 'Inherit Context · Global';
  return html`
    ${choice(inherit, !override, html`data-a63-tournament-inherit="${owner.id}"`)}
    ${choice(USE_GLOBAL, override?.kind === 'global', html`data-a63-tournament-global="${owner.id}"`)}`;
}

export function a63CompetitionBlock(kind: OwnerKind, owner: AccentOwner): Markup {
  const tournament = kind === 'tournament';
  const override = a63NormalizeOverride(owner.accentOverride, tournament);
  const { base } = tournament
    ? a63ResolveTournamentAccent(owner as TournamentRecord)
    : a63ResolveLeagueAccent(owner as League);
  const hasLogo = v32ImageSource(owner.logoData) !== '';
  const fromLogo = override?.kind === 'color' && override.source === 'logo';
  const noun = OWNER_NOUN[kind];
  const note = hasLogo
    ? 'Logo colours are organiser-confirmed. Replacing the logo will not silently change this accent.'
    : `Add a custom ${noun} logo before extracting colours from it.`;
  return html`
    <section class="stack a63-competition">
      <h3>Competition Accent</h3>
      ${listRow({ lead: swatch(base), title: a63OverrideLabel(override, tournament, owner), note: `Resolved ${base}` })}
      <div class="a63-competition-actions ${kind}">
        ${inheritChoices(kind, owner, override)}
        <button type="button" data-a63-logo-accent="${kind}|${owner.id}"${flag('disabled', !hasLogo)}>${fromLogo ? 'Update Accent from Logo' : `From ${noun} Logo`}</button>
        <button type="button" data-a63-choose-accent="${kind}|${owner.id}">Choose Accent</button>
      </div>
      <p class="note">${note}</p>
    </section>`;
}

/** An id may hold any sign, so only the first bar parts it from the kind. */
function kindAndId(value: string): [OwnerKind, string] {
  const [kind, ...id] = value.split('|');
  return [kind as OwnerKind, id.join('|')];
}

onClick('data-a63-league-global', id => storeOverride({ kind: 'league', id }, null, 'League now uses Global accent'));
onClick('data-a63-tournament-inherit', id =>
  storeOverride({ kind: 'tournament', id }, null, 'Tournament accent now inherits context'),
);
onClick('data-a63-tournament-global', id =>
  storeOverride({ kind: 'tournament', id }, { kind: 'global' }, 'Tournament now uses Global accent'),
);
onClick('data-a63-choose-accent', value => a63OpenPresetPicker(...kindAndId(value)));
onClick('data-a63-logo-accent', value => a63OpenLogoCandidates(...kindAndId(value)));
