import { mediaOf, TEN_YEARS } from '../media.ts'
import { callRecordsOf, describeCall, type CallRecord } from '../resources/callRecords.ts'
import { playTune } from '../scenes/playTune.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { ServerFeature } from './ServerFeature.ts'

const call: CardMaker = ({ world, turn }) => {
  const durationSec = 24
  const bytes = playTune(durationSec)
  const recording = { type: 'audio', mimeType: 'audio/wav', filename: '通话.wav', size: bytes.length }
  const { id: audioFileId } = mediaOf(world).insert(turn.userId, { ...recording, duration: durationSec })
  void world.files.write(audioFileId, bytes)
  const record = callRecordsOf(world).insert(turn.userId, {
    durationSec,
    audioFileId,
    transcript: [
      { role: 'user', content: '清明我想回趟家，三天够不够' },
      { role: 'assistant', content: '够的。4 月 4 日上午走，6 日傍晚回，中间有两个整天。' },
      { role: 'user', content: '爸爸的体检报告出来了' },
      { role: 'assistant', content: '记下了，到家那天晚上提醒你看。' },
    ],
    summary: '清明三天回家，4 月 4 日上午的车。爸爸的体检报告带回来看。',
    summaryStatus: 'done',
  })
  // The recording and the summary come a little later, as after a real call.
  const { audioFileId: _, ...said } = record
  return { card: { ...said, type: 'call', summary: '', summaryStatus: 'pending' } }
}

export const calls: ServerFeature = {
  cards: { call },
  // The host in the URL of the recording doesn't matter: it is replaced each time the message is read.
  cardRecords: { callRecords: (world, call: CallRecord) => describeCall(world, 'http://localhost', call, TEN_YEARS) },
}
