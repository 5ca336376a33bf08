const NAMES =
  '(?:code|state|sig|sign|auth_key|wechatInfo|authorization|[\\w-]*(?:token|ticket|password|secret|signature|credential|accesskeyid))'
const SECRET_KEY = new RegExp(`^${NAMES}$`, 'i')
/**
 * In a URL, `code` and `state` can be secrets of a sign-in. As keys of an object they are harmless: an error has a
 * code, and a player has a state.
 */
const HARMLESS_KEY = /^(?:code|state)$/i

const RULES: [RegExp, string][] = [
  // Parameters of a URL, and of a URL that is encoded inside another one.
  [new RegExp(`((?:[?&;#]|%3F|%26|%23)${NAMES}=)[^&#\\s"'<>]*`, 'gi'), '$1***'],
  [new RegExp(`((?:%3F|%26|%23)${NAMES}%3D)(?:(?!%26|%23)[^&#\\s"'<>])*`, 'gi'), '$1***'],
  // The last part of a path, if it gives access to a share or a group.
  [/(\/(?:public\/messages|groups\/invites|workout\/share)\/)(?!pending\b)[^/?#\s"'<>]+/g, '$1***'],
  // Fields in the JSON text of a request or response.
  [new RegExp(`("(?:wechatInfo|[\\w-]*(?:token|password|secret))"\\s*:\\s*")[^"]*`, 'gi'), '$1***'],
  [/(Bearer )[\w.~+/=-]+/gi, '$1***'],
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, '***'],
]

/** Replaces all secrets in URLs, headers and JSON texts, so that nobody can get access with what they read in a log. */
export const maskSecrets = (text: string): string =>
  RULES.reduce((masked, [secret, mask]) => masked.replace(secret, mask), text)

/** Masks a value of an object. Its key alone can show that it is a secret. */
export const maskValue = (key: string, value: unknown): unknown => {
  const isText = typeof value === 'string'
  if ((isText || typeof value === 'object') && value && SECRET_KEY.test(key) && !HARMLESS_KEY.test(key)) return '***'
  return isText ? maskSecrets(value) : value
}
