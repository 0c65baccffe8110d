/** What a harness, the console and the native side find of the application's look on `window`. */
import { VqTheme } from '../shell/theme';

export const appearanceNames = { VqTheme };
