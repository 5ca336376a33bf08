/** For work that takes a while: whoever asks for the same thing meanwhile gets what comes of the work that has begun. */
export function onceAtATime<Result>() {
  const underWay = new Map<string, Promise<Result>>()
  return (id: string, work: () => Promise<Result>): Promise<Result> => {
    const begun = underWay.get(id) ?? work().finally(() => underWay.delete(id))
    underWay.set(id, begun)
    return begun
  }
}
