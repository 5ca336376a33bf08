import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { makeSampleVideo } from '../proposals/makeMedia.ts'
import { runFfmpeg } from './runFfmpeg.ts'

test('a playlist that is uploaded as a video cannot show other videos of this computer', async ({ skip }) => {
  const film = await makeSampleVideo().catch(() => skip('ffmpeg is missing'))
  const folder = mkdtempSync(join(tmpdir(), 'films-'))
  const file = join(folder, 'private.mp4')
  writeFileSync(file, film)
  const playlist = `<MPD profiles="urn:mpeg:dash:profile:isoff-on-demand:2011" type="static" mediaPresentationDuration="PT1S">
    <Period><AdaptationSet contentType="video"><Representation id="1"><BaseURL>${file}</BaseURL></Representation></AdaptationSet></Period></MPD>`
  const copy = runFfmpeg(new TextEncoder().encode(playlist), { after: ['-frames:v', '1', '-f', 'mjpeg'] })
  await expect(copy).rejects.toThrow('无法读取这个视频')
  rmSync(folder, { recursive: true })
})
