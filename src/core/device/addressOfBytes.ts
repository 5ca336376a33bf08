import { blobToBase64 } from '../text/base64'

/**
 * An address that shows these bytes, to be revoked in the end. Opened in a tab of its own, a drawing with a script would
 * run as a page of the app, and read its sign-in; at a data address it has no such rights.
 */
export const addressOfBytes = async (bytes: Blob): Promise<string> =>
  /\b(html|xml|xsl)\b/.test(bytes.type)
    ? `data:${bytes.type};base64,${await blobToBase64(bytes)}`
    : URL.createObjectURL(bytes)
