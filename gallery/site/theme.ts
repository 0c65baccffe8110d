/*
 * Puts the theme on the root element as data-theme, turning 'system' into 'dark' or 'light' by the
 * device's scheme. A later change of scheme counts only while the stored choice is 'system'.
 */
import { keepChoice, storedChoice } from './choices';

const darkScheme = () => matchMedia('(prefers-color-scheme: dark)');

export const themeChoice = (): string => storedChoice('vq.theme') || 'system';

function applyTheme(choice: string): void {
  const ofSystem = darkScheme().matches ? 'dark' : 'light';
  document.documentElement.dataset.theme = choice === 'system' ? ofSystem : choice;
}

export function chooseTheme(choice: string): void {
  keepChoice('vq.theme', choice);
  applyTheme(choice);
}

export function startTheme(): void {
  applyTheme(themeChoice());
  darkScheme().addEventListener('change', () => themeChoice() === 'system' && applyTheme('system'));
}
