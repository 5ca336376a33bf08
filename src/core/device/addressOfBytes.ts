import { blobToBase64 } from '../text/base64'

/**
 * Opened in a tab of its own, a drawing with a script would run as a page of the app, and read its sign-in; at a data
 * address it has no such rights.
 */
export const canHoldScript = ({ type }: Blob): boolean => /\b(html|xml|xsl)\b/.test(type)

/** An address that shows these bytes, to be revoked in the end. */
export const addressOfBytes = async (bytes: Blob): Promise<string> =>
  canHoldScript(bytes) ? `data:${bytes.type};base64,${await blobToBase64(bytes)}` : URL.createObjectURL(bytes)
