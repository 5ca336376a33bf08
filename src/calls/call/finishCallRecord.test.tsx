import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { countPendingOutbox } from '@/localdata/outbox/outbox'
import { createTestServer } from '../../../server/testServer'
import type { CallAudioEngine } from '../sound/CallAudioEngine'
import { finishCallRecord, sendWaitingCall } from './finishCallRecord'

afterEach(() => vi.restoreAllMocks())

test.each<[string, object, number]>([
  ['that gets no response stays on the device, and is sent later', { drop: true, applied: true, times: 2 }, 1],
  ['that a busy server refuses is also sent later', { status: 503, times: 1 }, 1],
  ['that is uploaded after the session has expired is also sent later', { status: 401, times: 1 }, 1],
  ['that is refused is not sent again', { status: 413, times: 1 }, 0],
])('a recording %s', async (_, fault, waiting) => {
  const log = vi.spyOn(appLogger, 'error').mockReturnValue()
  vi.spyOn(appLogger, 'warn').mockReturnValue()
  const server = createTestServer()
  const { id: userId } = await signInTo(server)
  const calls = () => server.records<{ audioFileId?: string }>('callRecords', userId)
  server.fail({ path: '/upload/audio', ...fault })
  const recording = new Blob(['sound'], { type: 'audio/webm' })
  const engine = { stopRecording: async () => recording, dispose() {} } as Partial<CallAudioEngine> as CallAudioEngine
  const record = { clientId: crypto.randomUUID(), durationSec: 3, transcript: [] }
  await finishCallRecord({ userId, engine, record })
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith('[CallRecording] 录音上传失败', expect.anything()))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([await countPendingOutbox(), calls().length]).toEqual([waiting, 1])
  if (!waiting) return
  await drainOutbox({ send: sendWaitingCall })
  expect([await countPendingOutbox(), calls().length, !!calls()[0]!.audioFileId]).toEqual([0, 1, true])
})
