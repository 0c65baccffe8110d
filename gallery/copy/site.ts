/** The texts of the page around the photos: English, then Chinese. */
export const siteDictionary: Record<string, readonly [string, string]> = {
  'gallery.eyebrow': ['Published photos', '已发布照片'],
  'gallery.title': ['Gallery', '相册'],
  'gallery.lead': ['Photos published by Vq league administrators.', '由 Vq 联赛管理员发布的照片。'],
  'nav.account': ['Player account', '球员账户'],
  'nav.roster': ['Player roster', '球员名单'],
  'theme.label': ['Theme', '主题'],
  'theme.system': ['System', '跟随系统'],
  'theme.dark': ['Dark', '深色'],
  'theme.light': ['Light', '浅色'],
  'downloads.release': ['Android app · Version {version}', 'Android 应用 · 版本 {version}'],
};
