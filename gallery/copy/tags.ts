/** The texts of the filters and of the editor: English, then Chinese. */
export const TAG_COPY = {
  tags: ['Tags', '标签'],
  allPhotos: ['All photos', '全部照片'],
  clearFilters: ['Clear filters', '清除筛选'],
  searchPhotos: ['Search photos', '搜索照片'],
  searchHint: ['Search captions and tags', '搜索说明和标签'],
  sort: ['Sort', '排序'],
  newest: ['Newest first', '最新优先'],
  oldest: ['Oldest first', '最早优先'],
  clear: ['Clear', '清除'],
  selectedTags: ['Selected tags', '已选标签'],
  show: ['Show', '显示'],
  myPhotos: ['My photos', '我的照片'],
  manageAll: ['Manage all', '管理全部'],

  photoDetails: ['Photo details', '照片详情'],
  editorTitle: ['Caption, tags & date', '说明文字、标签和日期'],
  hideEditor: ['Hide editor', '收起编辑'],
  caption: ['Caption', '说明文字'],
  captionHelp: [
    'Optional plain text, up to 300 characters. Edit captions one photo at a time.',
    '可选纯文本，最多 300 个字符。请每次编辑一张照片的说明。',
  ],
  eventDate: ['Event date', '活动日期'],
  eventDateHelp: [
    'Optional photo/event date, separate from the upload time.',
    '可选的照片或活动日期，与上传时间分开。',
  ],
  addATag: ['Add a tag', '添加标签'],
  tagSearchHint: ['Search albums, locations, leagues or players', '搜索相册、地点、联赛或球员'],
  browseGroups: ['Browse all tag groups', '浏览所有标签组'],
  makeTag: ['Make a new tag', '新建标签'],
  tagType: ['Type', '类型'],
  tagName: ['Name', '名称'],
  tagNameHint: ['Tag name', '标签名称'],
  addTag: ['Add tag', '添加标签'],
  save: ['Save', '保存'],
  saveNext: ['Save & Next', '保存并下一张'],
  cancelChanges: ['Cancel changes', '取消更改'],
  edit: ['Edit caption, tags & date', '编辑说明、标签和日期'],
  unavailable: ['unavailable', '不可用'],
  noTagsSelected: ['No tags selected', '尚未选择标签'],
  noMatchingTags: ['No matching tags.', '没有匹配的标签。'],
  photosPublished: ['Photos published', '照片已发布'],
  promptHelp: [
    'Add tags now, or open any owned photo and edit beside it.',
    '现在添加标签，或打开您拥有的照片在旁边编辑。',
  ],
  addTags: ['Add tags', '添加标签'],
  notNow: ['Not now', '暂不添加'],

  loadingTags: ['Loading tags.', '正在加载标签。'],
  savingTags: ['Saving tags.', '正在保存标签。'],
  editingOne: ['Editing this photo.', '正在编辑此照片。'],
  editDenied: [
    'Only the uploader or a gallery administrator can edit these tags.',
    '只有上传者或图库管理员可以编辑这些标签。',
  ],
  tagsFailed: ['Tags could not load. Check the connection and try again.', '标签加载失败。请检查网络后重试。'],
  badYear: ['Enter a year from 1900 to 2200.', '请输入 1900 至 2200 之间的年份。'],
  badTagName: ['Enter a tag name up to 100 characters.', '请输入不超过 100 个字符的标签名称。'],
  tagExists: ['That tag already exists.', '该标签已存在。'],
  badDate: ['Enter a day from the calendar, with all four digits of the year.', '请输入日历中的日期，年份为四位数字。'],
  notSavedYet: ['Signed in again. Your changes are not saved yet.', '已重新登录。您的更改尚未保存。'],
  saveDenied: ['Permission or sign-in changed for one or more photos.', '一张或多张照片的权限或登录状态已更改。'],
  saveStale: [
    'Tags changed elsewhere. Close and reopen before retrying.',
    '标签已在别处更改。请关闭并重新打开后再试。',
  ],
  saveBadTag: ['A selected tag is no longer available. Remove it and retry.', '所选标签已不可用。请移除后重试。'],
} as const;

/** The kinds of tags with their headings, in the order in which they are shown. */
export const TAG_KINDS = {
  album: ['Albums', '相册'],
  year: ['Year', '年份'],
  location: ['Location', '地点'],
  league: ['League', '联赛'],
  player: ['Player', '球员'],
  custom: ['Other', '其他'],
} as const;

/** What the service says in place of a name, in Chinese. */
export const UPLOADER_LABELS = new Map([
  ['Guest', '访客'],
  ['Vq member', 'Vq 成员'],
  ['Uploader unavailable', '上传者不可用'],
  ['Player unavailable', '球员不可用'],
]);
