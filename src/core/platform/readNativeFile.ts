import { Capacitor } from '@capacitor/core'

interface NativeFile {
  /** Where the phone has it: "content://…", "file://…" or a bare path. */
  uri: string
  name: string
  /** As far as the phone knows it. */
  mimeType?: string
}

/** Reads a file of the phone, or says in words for the user why `what` could not be read. */
export async function readNativeFile({ uri, name, mimeType }: NativeFile, what: string): Promise<File> {
  const address = Capacitor.convertFileSrc(uri.includes('://') ? uri : `file://${uri}`)
  const response = await fetch(address)
  if (!response.ok) throw new Error(`读取${what}失败（HTTP ${response.status}）`)
  const body = await response.blob()
  if (!body.size) throw new Error(`读取${what}失败（内容为空）`)
  return new File([body], name, { type: mimeType || body.type })
}
