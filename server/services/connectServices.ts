/** Gives the server what other programs do for it: a model, eyes, the web, ears and a voice, each where it is set. */
import type { World } from '../World.ts'
import { connectHearing } from './connectHearing.ts'
import { connectVoice } from './connectVoice.ts'
import type { Service } from './Service.ts'

const isAddress = (url = ''): boolean => /^https?:/.test(url) && URL.canParse(url)
const withoutEnd = (url: string): string => url.replace(/\/+$/, '')

function refuse(what: string, reason: string): never {
  console.log(`${what}用不了：${reason}。`)
  process.exit(1)
}

/** Set by three variables such as MODEL_URL, MODEL_NAME and MODEL_KEY. */
function readService(prefix: string, what: string): Service | undefined {
  const { [`${prefix}_URL`]: url, [`${prefix}_NAME`]: name, [`${prefix}_KEY`]: key } = process.env
  if (!url && !name) return undefined
  if (name && url && isAddress(url)) return { url: withoutEnd(url), name, key }
  return refuse(what, `${prefix}_URL（http 开头的地址）和 ${prefix}_NAME 要一起设`)
}

export async function connectServices(world: World): Promise<void> {
  const { SEARCH_URL: search, MODEL_SEES } = process.env
  const model = readService('MODEL', '模型')
  const hearing = readService('HEARING', '语音识别')
  const voice = readService('VOICE', '语音合成')
  if (search && !(model && isAddress(search)))
    refuse('搜索', 'SEARCH_URL 要是 http 开头的地址，并且要和 MODEL_URL 一起设')

  if (model) {
    // Its libraries would slow the start of everybody else.
    const { connectModel } = await import('../model/connectModel.ts')
    const canSee = MODEL_SEES === '1'
    world.model = connectModel({ ...model, canSee })
    if (canSee) world.see = (await import('../model/eyes.ts')).eyesOf(world, world.model)
    console.log(`小汐由模型 ${model.name} 来答。`)
  }
  if (search) {
    const { connectWeb } = await import('./connectWeb.ts')
    world.web = connectWeb(withoutEnd(search))
    console.log(`小汐用 ${withoutEnd(search)} 上网查资料。`)
  }
  if (hearing) {
    world.hear = connectHearing(hearing)
    console.log(`录音由 ${hearing.name} 来听。`)
  }
  if (voice) {
    world.speak = connectVoice(voice)
    console.log(`小汐用 ${voice.name} 的声音说话。`)
  }
}
