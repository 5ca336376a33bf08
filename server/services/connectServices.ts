/**
 * Connects the external services that are set by environment variables: a model, image descriptions, web search, speech
 * recognition and a voice.
 */
import type { World } from '../World.ts'
import { connectSpeechRecognition } from './connectSpeechRecognition.ts'
import { connectVoice } from './connectVoice.ts'
import { connectWeb } from './connectWeb.ts'
import type { Service } from './Service.ts'

/** The address without a slash at its end. Undefined if it isn't a valid http address. */
const readAddress = (url = ''): string | undefined =>
  /^https?:/.test(url) && URL.canParse(url) ? url.replace(/\/+$/, '') : undefined

function refuse(what: string, reason: string): never {
  console.log(`${what}用不了：${reason}。`)
  process.exit(1)
}

/** Reads a service from three environment variables such as MODEL_URL, MODEL_NAME and MODEL_KEY. */
function readService(prefix: string, what: string): Service | undefined {
  const { [`${prefix}_URL`]: address, [`${prefix}_NAME`]: model, [`${prefix}_KEY`]: key } = process.env
  const url = readAddress(address)
  if (url && model) return { url, model, key }
  if (address || model) refuse(what, `${prefix}_URL（http 开头的地址）和 ${prefix}_NAME 要一起设`)
}

export async function connectServices(world: World): Promise<void> {
  const { SEARCH_URL, MODEL_SEES } = process.env
  const search = readAddress(SEARCH_URL)
  const model = readService('MODEL', '模型')
  const hearing = readService('HEARING', '语音识别')
  const voice = readService('VOICE', '语音合成')
  if (SEARCH_URL && !(search && model)) refuse('搜索', 'SEARCH_URL 要是 http 开头的地址，并且要和 MODEL_URL 一起设')

  if (model) {
    // Imported only if a model is set, because its libraries slow down the start.
    const { connectModel } = await import('../model/connectModel.ts')
    const canSee = MODEL_SEES === '1'
    world.model = connectModel({ ...model, canSee })
    if (canSee)
      world.describeImage = (await import('../model/describeImages.ts')).createImageDescriber(world, world.model)
    console.log(`小汐由模型 ${model.model} 来答。`)
  }
  if (search) {
    world.web = connectWeb(search)
    console.log(`小汐用 ${search} 上网查资料。`)
  }
  if (hearing) {
    world.transcribe = connectSpeechRecognition(hearing)
    console.log(`录音由 ${hearing.model} 来听。`)
  }
  if (voice) {
    world.speak = connectVoice(voice)
    console.log(`小汐用 ${voice.model} 的声音说话。`)
  }
}
