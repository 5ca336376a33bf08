/** Runs ffmpeg, which takes pictures and sound out of videos. It may not be installed. */
import { spawn } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ApiError, badRequest } from '../http/errors.ts'
import type { Chunks } from '../storage/FileStore.ts'

const PROGRAM = 'ffmpeg'
const TIMEOUT_MS = 60_000
/**
 * Playlists are not allowed. A user could upload one that names any video file on this computer, and would then see
 * that video.
 */
const FORMATS = [
  'mov,matroska,avi,flv,asf,ogg,mpeg,mpegts,dv',
  'mp3,wav,aac,flac,amr',
  'gif,apng,png_pipe,jpeg_pipe,webp_pipe,bmp_pipe,tiff_pipe',
].join(',')

/** Limited, because starting a program blocks the server for a moment. */
const MAX_CONCURRENT = 8
let running = 0
const waiting: (() => void)[] = []

/**
 * Returns what ffmpeg writes. The video is first stored as a file: its index may be at the end, so it can't be read as
 * a stream.
 */
export async function runFfmpeg(
  video: Uint8Array | Chunks,
  { before = [], after }: { before?: string[]; after: string[] },
): Promise<Uint8Array<ArrayBuffer>> {
  if (running === MAX_CONCURRENT) await new Promise<void>((begin) => waiting.push(begin))
  else running++
  try {
    return await runWith(video, before, after)
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

async function runWith(video: Uint8Array | Chunks, before: string[], after: string[]) {
  const folder = await mkdtemp(join(tmpdir(), 'lanxiji-video-'))
  try {
    const file = join(folder, 'video')
    await writeFile(file, video)
    const own = ['-v', 'error', '-protocol_whitelist', 'file,pipe', '-format_whitelist', FORMATS, ...before]
    return await collect([...own, '-i', file, ...after, 'pipe:1'])
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

function collect(args: string[]): Promise<Uint8Array<ArrayBuffer>> {
  return new Promise((resolve, reject) => {
    const program = spawn(PROGRAM, args, { stdio: ['ignore', 'pipe', 'ignore'], timeout: TIMEOUT_MS })
    const chunks: Buffer[] = []
    program.stdout.on('data', (chunk: Buffer) => chunks.push(chunk))
    program.on('error', () => reject(new ApiError(501, '这台服务器没有安装 ffmpeg', 'NOT_INSTALLED')))
    program.on('close', (code) => {
      if (code === 0 && chunks.length) resolve(new Uint8Array(Buffer.concat(chunks)))
      else reject(badRequest('无法读取这个视频'))
    })
  })
}
