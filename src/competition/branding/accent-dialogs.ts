/** Choosing a competition's accent: among the presets, or among the colours of its logo. */

import { onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html, type Markup } from '../../core/markup';
import { remembered } from '../../core/memory';
import type { Id } from '../../data/records';
import { a63CanonicalHex } from '../../domain/accent/accent';
import { modal, vqDialogCurrent } from '../../page/dialog';
import { buttonRow, pressed } from '../../page/kit';
import { v32ImageSource } from '../../page/pictures/image-source';
import { toast } from '../../page/toast';
import { OWNER_NOUN, type OwnerKind, type OwnerRef, ownerOf, reopenEditor, storeOverride } from './accent-owners';
import { a63ExtractLogoCandidates } from './logo-colors';
import { a63PresetButtons, swatch } from './presets';

/** Whose accent the open dialog is about, and the logo colour that is marked in it. */
const accentDraft = remembered<OwnerRef & { selected: string | null }>(() => ({
  kind: 'league',
  id: '',
  selected: null,
}));

export function a63OpenPresetPicker(kind: OwnerKind, id: Id): void {
  const owner = ownerOf({ kind, id });
  if (!owner) return;
  Object.assign(accentDraft, { kind, id, selected: null });
  const override = owner.accentOverride;
  modal(html`
    <h2>Choose ${OWNER_NOUN[kind]} Accent</h2>
    <p class="note">Choose one of the curated Vq dark accent packages.</p>
    ${a63PresetButtons(override?.kind === 'preset' && override.presetId, 'data-a63-competition-preset')}
    <div class="button-row"><button type="button" id="a63-picker-cancel">Cancel</button></div>`);
}

const warning = (text: string): Markup => html`<p class="notice warning">${text}</p>`;

const candidateButton = (color: string, place: number): Markup =>
  buttonRow({
    kind: 'a63-logo-candidate',
    marks: html`data-a63-logo-candidate="${color}" ${pressed(false)}`,
    lead: swatch(color),
    title: `Candidate ${place + 1}`,
    note: color,
    trail: html`<span class="a63-candidate-check" aria-hidden="true"></span>`,
  });

function candidateList(colors: string[]): Markup {
  if (!colors.length) return warning('No usable accent colours were found in this logo. Try Choose Accent instead.');
  return html`
    <p>Choose an accent from this logo:</p>
    <div class="a63-logo-candidates">${colors.map(candidateButton)}</div>`;
}

export function a63OpenLogoCandidates(kind: OwnerKind, id: Id): void {
  const source = v32ImageSource(ownerOf({ kind, id })?.logoData);
  if (!source) {
    toast(`Add a custom ${OWNER_NOUN[kind]} logo first`, 'bust');
    return;
  }
  Object.assign(accentDraft, { kind, id, selected: null });
  modal(html`
    <h2>From ${OWNER_NOUN[kind]} Logo</h2>
    <p class="note">Vq will offer distinct, contrast-safe colours from the current logo. Nothing changes until you confirm a candidate.</p>
    <div class="stack" id="a63-logo-candidate-body" aria-live="polite"><p class="notice">Analysing logo colours…</p></div>
    <div class="button-row">
      <button type="button" class="primary" id="a63-use-logo-accent" disabled>Use This Accent</button>
      <button type="button" id="a63-logo-cancel">Cancel</button>
    </div>`);
  const body = $('#a63-logo-candidate-body')!;
  // However the dialog was closed meanwhile, its body has gone with it.
  const show = (markup: Markup) => {
    if (vqDialogCurrent(body)) body.innerHTML = String(markup);
  };
  a63ExtractLogoCandidates(source).then(
    colors => show(candidateList(colors)),
    error => show(warning(messageOf(error))),
  );
}

onClick('data-a63-competition-preset', presetId =>
  storeOverride(accentDraft, { kind: 'preset', presetId }, `${OWNER_NOUN[accentDraft.kind]} accent updated`),
);
onClick('data-a63-logo-candidate', (color, chosen) => {
  accentDraft.selected = color;
  for (const button of $$('[data-a63-logo-candidate]')) {
    button.classList.toggle('is-selected', button === chosen);
    button.setAttribute('aria-pressed', String(button === chosen));
    $('.a63-candidate-check', button)!.textContent = button === chosen ? '✓' : '';
  }
  $<HTMLButtonElement>('#a63-use-logo-accent')!.disabled = false;
});
onClick('#a63-use-logo-accent', () => {
  const color = a63CanonicalHex(accentDraft.selected);
  if (color) storeOverride(accentDraft, { kind: 'color', color, source: 'logo' }, 'Logo accent confirmed');
});
onClick('#a63-picker-cancel', () => reopenEditor(accentDraft));
onClick('#a63-logo-cancel', () => reopenEditor(accentDraft));
