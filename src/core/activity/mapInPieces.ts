const AT_ONCE = 500

/** Works through a long list with pauses, in which the app can answer a tap. */
export async function mapInPieces<From, To>(items: readonly From[], map: (item: From) => To): Promise<To[]> {
  const results: To[] = []
  for (let at = 0; at < items.length; at += AT_ONCE) {
    if (at) await new Promise((resolve) => setTimeout(resolve))
    for (const item of items.slice(at, at + AT_ONCE)) results.push(map(item))
  }
  return results
}
