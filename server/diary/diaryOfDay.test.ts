import { allMediaOf, mediaOf } from '../media.ts'
import { addMessage } from '../messages.ts'
import { createTestServer } from '../testServer.ts'
import { hideFile, showFile } from '../vault/privateFiles.ts'
import { writeNightDiary } from './nightDiary.ts'

const DAY = '2026-03-07'

async function start() {
  const server = createTestServer()
  const { world } = server
  const { user, token } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    return (await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })).json()
  }
  await call('PATCH', '/users/me/assistant-settings', { timeZone: 'Asia/Shanghai' })
  const jot = (time: string, content: string, fields = {}) =>
    addMessage(world, user.id, {
      source: 'daily_note',
      content,
      createdAt: `${DAY}T${time}:00+08:00`,
      ...fields,
    } as object).id
  return {
    call,
    jot,
    /** Adds a jotting with a file of this type, and returns the id of the file. */
    jotFile: (time: string, content: string, type = 'image') => {
      const { id } = mediaOf(world).insert(user.id, { type, filename: 'a', size: 1 } as never)
      jot(time, content, { type, [`${type}FileId`]: id })
      return id
    },
    writeAtNight: () => writeNightDiary(world, user.id, DAY),
    organise: async (): Promise<string> => (await call('POST', `/notes/${DAY}/summarize`)).content,
    /** Changes the text of the diary as the user would do it. */
    edit: async (change: (text: string) => string) => {
      const { data } = await call('GET', '/diaries')
      await call('PUT', `/diaries/${data[0].id}`, { content: change(data[0].content) })
    },
    read: async (): Promise<string> => (await call('GET', '/diaries')).data[0].content,
    setPrivate: (id: string, privacy: boolean) =>
      (privacy ? hideFile : showFile)(world, allMediaOf(world).find(user.id, id)!),
  }
}

test('a diary that is organised again keeps every paragraph in its place, also edited and moved ones', async () => {
  const { call, jot, organise, edit } = await start()
  for (const [time, words] of Object.entries({ '08:00': '晨跑', '12:00': '吃面', '20:00': '起雾' })) jot(time, words)
  expect(await organise()).toBe('晨跑。\n\n吃面。\n\n起雾。')
  await edit((text) => `${text.replace('起雾。', '江边起了大雾')}\n\n回家了`)
  expect(await organise()).toBe('晨跑。\n\n吃面。\n\n江边起了大雾\n\n回家了')
  // A new jotting goes below the one that was written before it.
  const late = jot('21:00', '喝茶')
  expect(await organise()).toBe('晨跑。\n\n吃面。\n\n江边起了大雾\n\n喝茶。\n\n回家了')
  await edit(() => '吃面。\n\n晨跑。\n\n喝茶。\n\n回家了')
  await call('PATCH', `/messages/${late}/content`, { content: '喝了茶！' })
  expect(await organise()).toBe('吃面。\n\n晨跑。\n\n喝了茶！\n\n回家了')
  // An emptied diary is written anew.
  await edit(() => '')
  expect(await organise()).toBe('晨跑。\n\n吃面。\n\n起雾。\n\n喝了茶！')
})

test('a diary that was written by hand keeps its text above the jottings, and does not repeat what it says already', async () => {
  const { call, jot, organise } = await start()
  for (const [time, words] of Object.entries({ '08:00': '晨跑', '12:00': '江边起雾' })) jot(time, words)
  await call('POST', '/diaries', { content: '早上江边起雾，很美。\n\n\n\n想家', date: DAY })
  for (const _ of [1, 2]) expect(await organise()).toBe('早上江边起雾，很美。\n\n\n\n想家\n\n晨跑。')
  jot('07:00', '早起')
  expect(await organise()).toBe('早上江边起雾，很美。\n\n\n\n想家\n\n早起。\n\n晨跑。')
})

test('a photo that the user has removed from a diary does not return when the diary is organised again', async () => {
  const { call, jotFile, organise, setPrivate } = await start()
  const [removed, kept] = [jotFile('08:00', '晨跑'), jotFile('12:00', '吃面')]
  await organise()
  const images = async (): Promise<string[]> => {
    const { data } = await call('GET', '/diaries')
    return data[0].images.map(({ id }: { id: string }) => id)
  }
  expect(await images()).toEqual([removed, kept])
  const { data } = await call('GET', '/diaries')
  await call('PUT', `/diaries/${data[0].id}`, { imageIds: [kept] })
  const added = jotFile('20:00', '起雾')
  await organise()
  for (const privacy of [true, false]) setPrivate(removed, privacy)
  expect(await images()).toEqual([kept, added])
  // The user adds the photo again.
  await call('PUT', `/diaries/${data[0].id}`, { imageIds: [removed, kept, added] })
  await organise()
  expect(await images()).toEqual([removed, kept, added])
})

test.each([
  ['image', '今天留下了几张照片。'],
  ['video', '今天留下了几段视频。'],
  ['file', '今天的随记没有文字。'],
])('the diary of a day with only one jotting of the type %s says: %s', async (type, content) => {
  const { jot, jotFile, organise } = await start()
  jotFile('08:00', '', type)
  expect(await organise()).toBe(content)
  jot('09:00', '晨跑')
  expect(await organise()).toBe('晨跑。')
})

describe.each(['when the user asked for it', 'at night'])('a diary that was generated %s', (when) => {
  async function startWithPhoto() {
    const day = await start()
    const lost = day.jot('08:00', '晨跑')
    const photo = day.jotFile('12:00', '和她见面\n\n她瘦了')
    day.jot('20:00', '起雾')
    const generate = () => (when === 'at night' ? day.writeAtNight() : day.organise())
    /** The text without full stops, which only one of the two diaries adds. */
    const read = async () => (await day.read()).replaceAll('。', '')
    return { ...day, photo, lost, generate, read }
  }

  test('loses the text beside a photo while the photo is private, but no text of jottings that were deleted since', async () => {
    const { call, photo, lost, generate, read, setPrivate } = await startWithPhoto()
    await generate()
    await call('DELETE', `/messages/${lost}`)
    for (const _ of [1, 2]) {
      setPrivate(photo, true)
      expect(await read()).toBe('晨跑\n\n起雾')
      setPrivate(photo, false)
      expect(await read()).toBe('晨跑\n\n和她见面\n\n她瘦了\n\n起雾')
    }
  })

  test('keeps the text of another jotting that has the same words as the private one', async () => {
    const { jot, photo, generate, read, setPrivate } = await startWithPhoto()
    jot('13:00', '和她见面\n\n她瘦了')
    await generate()
    setPrivate(photo, true)
    expect(await read()).toBe('晨跑\n\n和她见面\n\n她瘦了\n\n起雾')
  })

  test('loses the text of a jotting when its only public photo is deleted permanently', async () => {
    const { call, jot, jotFile, photo, generate, read, setPrivate } = await startWithPhoto()
    const other = jotFile('14:00', '')
    jot('14:01', '她搬走了', { type: 'image', imageFileIds: [photo, other] })
    await generate()
    setPrivate(photo, true)
    expect(await read()).toBe('晨跑\n\n她搬走了\n\n起雾')
    await call('DELETE', `/upload/${other}?hard=true`)
    expect(await read()).toBe('晨跑\n\n起雾')
  })

  test('loses private text that the user has moved, and keeps text that the user has edited', async () => {
    const { photo, generate, edit, organise, read, setPrivate } = await startWithPhoto()
    await generate()
    await edit((text) => `她瘦了\n\n${text.replace(/\n\n她瘦了。?/, '')}`)
    setPrivate(photo, true)
    expect(await read()).toBe('晨跑\n\n起雾')
    setPrivate(photo, false)
    await edit((text) => text.replace(/和她见面\n\n她瘦了。?/, '见面了'))
    setPrivate(photo, true)
    await organise()
    setPrivate(photo, false)
    await organise()
    expect(await read()).toBe('晨跑\n\n见面了\n\n起雾')
  })

  test('gets the text beside a photo that was private at that time when the photo becomes public', async () => {
    const { photo, generate, read, setPrivate, call } = await startWithPhoto()
    setPrivate(photo, true)
    await generate()
    expect(await read()).toBe('晨跑\n\n起雾')
    setPrivate(photo, false)
    expect(await read()).toBe('晨跑\n\n和她见面\n\n她瘦了\n\n起雾')
    expect((await call('GET', '/diaries')).data[0].images).toMatchObject([{ id: photo }])
  })
})
