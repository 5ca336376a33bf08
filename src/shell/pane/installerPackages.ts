/** Installer packages can't be shared, because the recipient could run them unchecked. */
export const APK_SHARE_BLOCKED_MESSAGE = '安装包不支持分享'

const isApkName = (name: string | null | undefined): boolean => /.\.apk$/i.test(name?.trim() ?? '')

export const hasApkExtension = (...names: (string | null | undefined)[]): boolean => names.some(isApkName)

export const isApkMimeType = (type: string | null | undefined): boolean =>
  type?.trim().toLowerCase() === 'application/vnd.android.package-archive'
