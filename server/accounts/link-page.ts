/** What a browser shows that opens a link from a mail. No script and no sheet of the application is there yet. */
type Lines = readonly [said: string, next: string, wayOn: string];

export type LinkOutcome = 'confirmed' | 'used' | 'recovery';

/**
 * The type makes the compiler ask for all three outcomes in both languages. The texts go into the
 * markup as they stand, so a < or & in one would have to be written as an entity.
 */
const TEXTS: Record<'en' | 'zh', Record<LinkOutcome, Lines>> = {
  en: {
    confirmed: ['Your email is confirmed.', 'Return to the app and sign in.', 'Open the app'],
    used: ['This link was already used or has expired.', 'Sign in, or ask for a new one in the app.', 'Open the app'],
    recovery: [
      'Reset your password',
      'Copy this page’s address and paste it into “Reset link from email” in the app, within an hour.',
      'Open the app',
    ],
  },
  zh: {
    confirmed: ['您的邮箱已确认。', '请返回应用并登录。', '打开应用'],
    used: ['此链接已使用或已过期。', '请登录，或在应用中重新请求邮件。', '打开应用'],
    recovery: ['重置密码', '请复制本页地址，并在一小时内粘贴到应用的“邮件中的重置链接”。', '打开应用'],
  },
};

/**
 * Written into the page itself, so that it needs no second request. light-dark() picks its colour
 * by the reader's system setting, and does so only because :root declares both schemes.
 */
const SHEET = `
  :root { color-scheme: light dark }
  body {
    margin: 0; background: light-dark(#f4f6f8, #0a0f14); color: light-dark(#172837, #f4f8fb);
    font: 1.25rem/1.4 system-ui, sans-serif;
  }
  main {
    display: grid; align-content: center; gap: 1rem; box-sizing: border-box; max-width: 32rem; min-height: 100dvh;
    margin: auto; padding: 1.5rem;
  }
  h1, p { margin: 0 }
  h1 { font-size: 2.25rem; line-height: 1.15 }
  a {
    margin-top: 1rem; padding: 1.1rem; border-radius: 12px; background: #0b6d99; color: #fff; font-weight: 700;
    text-align: center; text-decoration: none;
  }`;

/**
 * `languages` has the form of an Accept-Language header, of which only the beginning counts:
 * 'zh-CN,en' gives Chinese, while 'en,zh;q=0.9', an empty text or any other language gives
 * English.
 */
export function linkPage(outcome: LinkOutcome, languages = ''): string {
  const language = /^\s*zh/i.test(languages) ? 'zh' : 'en';
  const [said, next, wayOn] = TEXTS[language][outcome];
  // The address holds a secret, which the next page has no use for.
  return `<!doctype html>
<html lang="${language}">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <meta name="referrer" content="no-referrer">
  <title>${said}</title>
  <style>${SHEET}</style>
  <main><h1>${said}</h1><p>${next}</p><a href="/">${wayOn}</a></main>
</html>`;
}
