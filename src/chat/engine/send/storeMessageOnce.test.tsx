test('a message whose request was interrupted by closing the app gets the same id when it is sent again', async () => {
  const ids: string[] = []
  const makeNever = (clientId: string) => {
    ids.push(clientId)
    return new Promise<never>(() => undefined)
  }
  const beforeClosing = await import('./storeMessageOnce')
  void beforeClosing.storeMessageOnce(makeNever, 'text:看看这个')
  // The user sends the same text again while the first request is still running. This is a new message with its own id.
  void beforeClosing.storeMessageOnce(makeNever, 'text:看看这个')
  expect(ids[1]).not.toBe(ids[0])
  vi.resetModules()
  const { storeMessageOnce } = await import('./storeMessageOnce')
  expect(await storeMessageOnce(async (clientId) => clientId, 'text:看看这个')).toBe(ids[1])
  expect(await storeMessageOnce(async (clientId) => clientId, 'text:看看这个')).not.toBe(ids[1])
})

test('after a reload the same text is a new message, unless it has the same attachments or quote', async () => {
  const ids: unknown[] = []
  const sayAfterReload = async (along: object, answer?: object) => {
    vi.resetModules()
    const { MessageApi } = await import('@/services/MessageApi')
    vi.spyOn(MessageApi, 'createText').mockImplementation(({ clientId }) => {
      ids.push(clientId)
      return answer ? Promise.resolve(answer as never) : new Promise(() => undefined)
    })
    const { storeUserText } = await import('./storeUserText')
    const stored = storeUserText({ content: '好的', ...along })
    if (answer) await stored
  }
  const company = [{ attachmentsKey: 'picture' }, { references: [{ fileId: 'f' }] }, { quotedMessageId: 'q' }]
  for (const along of [{}, ...company]) {
    await sayAfterReload(along)
    await sayAfterReload(along, { id: 'm' })
  }
  expect(ids[1]).not.toBe(ids[0])
  for (const at of [2, 4, 6]) expect(ids[at + 1]).toBe(ids[at])
  expect(new Set(ids).size).toBe(5)
})
