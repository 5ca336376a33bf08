/**
 * What takes seconds to learn. `soon` learns it bit by bit beside all other work, `now` finishes what is left of it.
 */
export function learning<Learnt>(learn: () => Generator<void, Learnt>): { soon: () => void; now: () => Learnt } {
  let run: Generator<void, Learnt> | undefined
  let learnt: Learnt | undefined
  const go = () => {
    run ??= learn()
    const { done, value } = run.next()
    if (done) learnt = value
  }
  const soon = () => {
    if (learnt) return
    go()
    setTimeout(soon).unref()
  }
  return {
    soon,
    now() {
      while (!learnt) go()
      return learnt
    },
  }
}
