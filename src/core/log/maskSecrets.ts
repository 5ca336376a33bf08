const SECRET_NAMES =
  'code|state|token|access_token|refresh_token|ticket|password|wechatInfo|secret|Signature|OSSAccessKeyId|x-oss-signature|x-oss-credential|x-oss-security-token|X-Amz-Signature|X-Amz-Credential|X-Amz-Security-Token|security-token'
const IN_ADDRESS = new RegExp(`([?&;#](?:${SECRET_NAMES})=)[^&#\\s"'<>]*`, 'gi')
const BEARER = /(Bearer )[\w.~+/=-]+/g

/** Addresses and headers keep their shape in a log, but nothing in it lets its reader in anywhere. */
export const maskSecrets = (text: string): string => text.replace(IN_ADDRESS, '$1***').replace(BEARER, '$1***')
