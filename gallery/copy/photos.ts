/** The texts of browsing, managing and uploading: English, then Chinese. */
export const PHOTO_COPY = {
  lead: ['Photos from Vq league members.', 'Vq 联赛成员发布的照片。'],
  browseHelp: [
    'Tap a photo to view it. Use Upload photos above to add yours.',
    '点击照片查看。使用顶部的上传照片按钮添加照片。',
  ],
  loading: ['Loading published photos…', '正在加载已发布照片…'],
  empty: ['No photos have been published yet.', '尚未发布照片。'],
  error: ['Gallery is unavailable. Please try again.', '相册暂时不可用，请稍后再试。'],
  timeout: ['The connection timed out. Check your internet connection and try again.', '连接超时。请检查网络后重试。'],
  retry: ['Retry loading photos', '重新加载照片'],
  more: ['Load more', '加载更多'],
  photo: ['Photo', '照片'],
  previous: ['Previous photo', '上一张'],
  next: ['Next photo', '下一张'],
  close: ['Close', '关闭'],
  viewError: ['This photo could not load. Close it and try again.', '此照片加载失败，请关闭后重试。'],
  delete: ['Delete', '删除'],
  removePhoto: ['Remove photo', '移除照片'],
  removingPhoto: ['Removing photo…', '正在移除照片…'],
  uploadPhotos: ['Upload photos', '上传照片'],
  insecure: ['Photos need a secure (https) connection.', '照片需要安全（https）连接。'],

  manage: ['Manage photos (optional sign-in)', '管理照片（可选登录）'],
  managerNote: [
    'Sign in only to manage existing photos or albums. Uploading above does not require an account.',
    '仅管理现有照片或相册时需要登录。上方上传照片无需账户。',
  ],
  email: ['Account email', '账户邮箱'],
  password: ['Password', '密码'],
  signIn: ['Sign in', '登录'],
  forgot: ['Forgot password', '忘记密码'],
  signOut: ['Sign out', '退出登录'],
  league: ['League', '联赛'],
  season: ['Season', '赛季'],
  createAlbum: ['Create / select album', '创建 / 选择相册'],
  working: ['Working…', '处理中…'],
  signedIn: ['Signed in.', '已登录。'],
  noAccess: [
    'This account has no active league membership. Your previous uploads are still available below.',
    '此账户没有有效的联赛成员资格。您以前上传的照片仍可在下方查看。',
  ],
  albumReady: ['Album ready.', '相册已就绪。'],
  photoDeleted: ['Photo deleted.', '照片已删除。'],
  noSeason: ['This league has no synced league-night season yet.', '此联赛尚无已同步的联赛之夜赛季。'],
  requestFailed: ['Request failed. Please try again.', '请求失败，请重试。'],
  manageFailed: [
    'Signed in, but photo management could not load. Tap Retry loading photos.',
    '已登录，但照片管理未能加载。请点击重新加载照片。',
  ],
  linkedRequired: [
    'Signed in, but this account is not linked to Vq yet. Use Player account to link your existing profile.',
    '已登录，但此账户尚未关联 Vq。请在球员账户中关联现有资料。',
  ],
  expired: ['Your photo session expired. Sign in again.', '照片会话已过期，请重新登录。'],
  expiredKept: [
    'Your photo session expired. Sign in again: what you entered is kept.',
    '照片会话已过期，请重新登录。您填写的内容会保留。',
  ],
  enterEmail: ['Enter a valid account email.', '请输入有效的账户邮箱。'],
  enterPassword: ['Enter your account password.', '请输入账户密码。'],
  invalidCredentials: [
    'Email or password was not accepted. Check them or use Forgot password.',
    '邮箱或密码不正确。请检查或使用“忘记密码”。',
  ],
  confirmEmail: ['Confirm your account email before signing in.', '请先验证账户邮箱再登录。'],
  rateLimit: ['Too many sign-in attempts. Wait a moment, then try again.', '登录尝试过多，请稍后重试。'],
  network: ['Cannot reach Vq. Check your internet connection and try again.', '无法连接 Vq。请检查网络后重试。'],
  authFailed: ['Sign-in failed. Check your account.', '登录失败，请检查账户。'],
  confirmDelete: ['Delete this published photo?', '确定删除这张已发布的照片吗？'],
  removeDenied: [
    'Only this photo’s uploader or the gallery owner can remove it.',
    '只有此照片的上传者或图库所有者可以移除照片。',
  ],
  removeExpired: ['Sign in again to remove this photo.', '请重新登录后移除此照片。'],
  removeMissing: ['This photo is no longer available.', '此照片已不可用。'],
  removeFailed: ['Photo could not be removed. Try again.', '无法移除照片，请重试。'],

  backToGallery: ['‹ Back to gallery', '‹ 返回相册'],
  uploadSteps: [
    'Choose photos, add optional captions and tags, then publish. Back to gallery keeps your selection.',
    '选择照片，添加可选说明和标签，然后发布。返回相册会保留已选照片。',
  ],
  addPhoto: ['Share your night', '分享精彩之夜'],
  uploadIdentity: ['Upload identity', '上传身份'],
  publishAsAccount: ['Publish to my album (enables tags)', '发布到我的相册（可添加标签）'],
  guestModeNote: [
    'Uncheck to publish as a guest. Only an administrator can later edit guest photo tags; the upload token does not grant ownership.',
    '取消勾选则以访客身份发布。之后只有管理员可编辑访客照片标签；上传令牌不授予照片所有权。',
  ],
  uploadDestination: ['Upload destination', '上传目标相册'],
  choosePhoto: [
    'Choose photos - JPEG, PNG or WebP - up to 5 MB each',
    '选择照片 - JPEG、PNG 或 WebP - 每张不超过 5 MB',
  ],
  selection: ['Selected photos', '所选照片'],
  captionEach: ['Caption (optional)', '说明（可选）'],
  queueEmpty: ['Your selected photos will appear here.', '所选照片将在此显示。'],
  queued: ['Ready', '待发布'],
  uploading: ['Uploading…', '上传中…'],
  success: ['Published', '已发布'],
  failed: ['Not confirmed', '未确认'],
  invalid: ['Invalid photo', '照片无效'],
  unknown: [
    'Upload outcome unknown. Check the album before selecting this photo again.',
    '上传结果未知。再次选择此照片前请检查相册。',
  ],
  remove: ['Remove', '移除'],
  staysPublished: [
    'Removing it from this list leaves the photo in the gallery.',
    '从此列表移除后，照片仍保留在相册中。',
  ],
  upload: ['Publish selected photos', '发布所选照片'],
  retryFailed: ['Retry failed photos', '重试失败照片'],
  clearDone: ['Clear published photos', '清除已发布列表'],
  queueLimit: [
    'Maximum 20 photos in the selection. Remove or clear photos to add more.',
    '最多选择 20 张照片，请移除或清除后再添加。',
  ],
  duplicate: ['Already selected photos were skipped.', '已跳过重复选择的照片。'],
  selectFirst: ['Choose photos before publishing.', '请先选择照片再发布。'],
  captionLong: ['Keep the caption to 300 characters or fewer.', '说明不能超过 300 个字符。'],
  chooseDestination: ['Choose an album before publishing.', '发布前请选择相册。'],
  accountChanged: [
    'Upload paused because the account or album changed. Check the album for completed uploads, then remove and reselect remaining photos for this account and destination.',
    '账户或相册已更改，上传已暂停。请检查已完成的上传，然后为当前账户及相册移除并重新选择其余照片。',
  ],
  finishUploadFirst: [
    'Upload is still running. Please wait before returning to the gallery.',
    '照片仍在上传，请稍候再返回相册。',
  ],
  photoInvalid: [
    'Choose a JPEG, PNG or WebP photo up to 5 MB. Videos are not accepted.',
    '请选择不超过 5 MB 的 JPEG、PNG 或 WebP 照片。不接受视频。',
  ],
  uploadLimit: ['Upload limit reached. Please try again later.', '已达到上传限制，请稍后重试。'],
  uploadPending: [
    'This photo is still processing. Wait, then use Retry on this row. Do not reselect the photo.',
    '此照片仍在处理中。请稍候再重试此项，不要重新选择照片。',
  ],
  uploadRetry: [
    'Upload could not be confirmed. Keep this photo selected and try again.',
    '无法确认上传结果，请保留所选照片并重试。',
  ],
  uploadConflict: [
    'This request conflicts with an earlier upload. Keep this row and ask the gallery owner to review it. Do not reselect or upload it again.',
    '此请求与之前的上传冲突。请保留此项并联系图库所有者检查，不要重新选择或再次上传。',
  ],
  uploadUnknown: [
    'Upload outcome needs review. Keep this row and ask the gallery owner to check it. Do not reselect or upload it again.',
    '上传结果需要检查。请保留此项并联系图库所有者，不要重新选择或再次上传。',
  ],
  sharedTags: ['Shared tags (optional)', '共享标签（可选）'],
  sharedTagsHelp: [
    'Applied to every selected photo. Album tags are labels and do not change the upload destination.',
    '应用于每张所选照片。相册标签不会改变上传目标。',
  ],
  tagsNeedSignIn: ['Sign in to choose a destination and shared tags.', '登录后可选择上传目标及共享标签。'],
  searchUploadTags: ['Search existing tags or players', '搜索现有标签或球员'],
  noUploadTags: ['No matching tags.', '没有匹配的标签。'],
  morePlayers: ['Load more players', '加载更多球员'],
  refinePlayerSearch: ['More players are available. Refine your search.', '还有更多球员，请缩小搜索范围。'],
  accountNote: [
    'Choose your album, then select up to 20 photos. Add tags immediately after publishing.',
    '选择相册后最多选择 20 张照片。发布后可立即添加标签。',
  ],
  guestNote: [
    'Select up to 20 photos to publish as a guest to All Photos. No sign-in needed.',
    '每次最多选择 20 张照片，以访客身份发布至所有照片。无需登录。',
  ],
  noNightYet: [
    'Albums begin with a league’s first night. Until then, uncheck to publish as a guest.',
    '相册从联赛的第一个比赛之夜开始。在此之前，可取消勾选以访客身份发布。',
  ],
  noDestination: [
    'No authorized album is available. Create an album first, or uncheck to publish as a guest.',
    '没有可用的授权相册。请先创建相册，或取消勾选以访客身份发布。',
  ],
  guestDestination: ['Publishing as a guest to All Photos.', '以访客身份发布到所有照片。'],
  previousAccount: ['Photo from a previous account', '先前账户的照片'],
} as const;

/** The legends over the shared tags of an upload. */
export const UPLOAD_TAG_KINDS = {
  album: ['Album tags', '相册标签'],
  year: ['Year', '年份'],
  location: ['Location', '地点'],
  league: ['League', '联赛'],
  player: ['Player', '球员'],
  custom: ['Custom', '其他'],
} as const;

/** In the place of those above, on a page that starts signed in. */
export const SIGNED_IN_COPY = {
  manage: ['Add and manage photos', '添加与管理照片'],
  managerNote: [
    'Sign in with your linked Vq account to publish to an album and manage your photos.',
    '使用已关联的 Vq 账户登录，即可向相册发布照片并管理您的照片。',
  ],
} as const;
