/** The platform's own questions. Each calls the function that stands on `window` at that moment. */

export const askToConfirm = (question: string): boolean => globalThis.confirm(question);

export const askForText = (question: string, suggestion?: string): string | null =>
  globalThis.prompt(question, suggestion);

export const tell = (message: string): void => globalThis.alert(message);
