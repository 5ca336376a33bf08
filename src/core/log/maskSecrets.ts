const NAMES =
  '(?:code|state|sig|sign|auth_key|wechatInfo|authorization|[\\w-]*(?:token|ticket|password|secret|signature|credential|accesskeyid))'
const SECRET_KEY = new RegExp(`^${NAMES}$`, 'i')
/** Neither says anything of its own value in a record: an error has a code, a player has a state. */
const HARMLESS_KEY = /^(?:code|state)$/i

const RULES: [RegExp, string][] = [
  // In an address, also in one that another address carries encoded.
  [new RegExp(`((?:[?&;#]|%3F|%26|%23)${NAMES}=)[^&#\\s"'<>]*`, 'gi'), '$1***'],
  [new RegExp(`((?:%3F|%26|%23)${NAMES}%3D)(?:(?!%26|%23)[^&#\\s"'<>])*`, 'gi'), '$1***'],
  // In a path: its last part is enough to see the share, or to join the group.
  [/(\/(?:public\/messages|groups\/invites|workout\/share)\/)(?!pending\b)[^/?#\s"'<>]+/g, '$1***'],
  // In the text of a request or an answer.
  [new RegExp(`("(?:wechatInfo|[\\w-]*(?:token|password|secret))"\\s*:\\s*")[^"]*`, 'gi'), '$1***'],
  [/(Bearer )[\w.~+/=-]+/gi, '$1***'],
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]*/g, '***'],
]

/** Addresses and headers keep their shape in a log, but nothing in it lets its reader in anywhere. */
export const maskSecrets = (text: string): string =>
  RULES.reduce((masked, [secret, mask]) => masked.replace(secret, mask), text)

/** Masks a value inside a record, which may be a secret by its key alone. */
export const maskValue = (key: string, value: unknown): unknown => {
  const isText = typeof value === 'string'
  if ((isText || typeof value === 'object') && value && SECRET_KEY.test(key) && !HARMLESS_KEY.test(key)) return '***'
  return isText ? maskSecrets(value) : value
}
