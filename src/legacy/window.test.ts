/*
 * Sends a small nested record through answeringText and checks that markup becomes escaped text,
 * other answers stay as they are, and one function gets one wrapper.
 */
import { expect, it } from 'vitest';
import { html } from '../core/markup';
import { answeringText } from './window';

it('a published operation answers with text, and is the same one in every record', () => {
  const bold = (text: string) => html`<b>${text}</b>`;
  const { draw, parts, count } = answeringText({ draw: bold, parts: { draw: bold }, count: () => 3 });
  expect((draw as typeof bold)('&')).toBe('<b>&amp;</b>');
  expect(parts).toEqual({ draw });
  expect((count as () => number)()).toBe(3);
});
