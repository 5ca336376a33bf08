const RELEASE_AFTER_MS = 1000

/** Downloads data through the browser. Some browsers read the URL only after the click, so it is revoked later. */
export function downloadBlob(data: Blob, name: string): void {
  const url = URL.createObjectURL(data)
  const link = document.createElement('a')
  link.href = url
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(url), RELEASE_AFTER_MS)
}
