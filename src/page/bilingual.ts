/** For the few texts that choose their language themselves, when they are drawn. */
export const vq65Text = (english: string, chinese: string): string =>
  globalThis.document?.documentElement.lang.startsWith('zh') ? chinese : english;
