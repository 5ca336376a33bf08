import { Capacitor } from '@capacitor/core'

interface NativeFile {
  /** The file's location on the phone: "content://…", "file://…" or a plain path. */
  uri: string
  name: string
  /** Missing if the phone doesn't know the type. */
  mimeType?: string
}

/**
 * Reads a file on the phone. If this fails, the error has a message for the user, in which the file is called `what`.
 */
export async function readNativeFile({ uri, name, mimeType }: NativeFile, what: string): Promise<File> {
  const address = Capacitor.convertFileSrc(uri.includes('://') ? uri : `file://${uri}`)
  const response = await fetch(address)
  if (!response.ok) throw new Error(`读取${what}失败（HTTP ${response.status}）`)
  const body = await response.blob()
  if (!body.size) throw new Error(`读取${what}失败（内容为空）`)
  return new File([body], name, { type: mimeType || body.type })
}
