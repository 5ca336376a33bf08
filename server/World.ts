/**
 * The context that every part of the server gets: records, files, signing key, injected faults and connected services.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Faults } from './http/faults.ts'
import type { Model } from './model/connectModel.ts'
import type { Web } from './services/connectWeb.ts'
import { FAKE_RECOGNITION } from './services/fakeRecognition.ts'
import { NO_RECOGNITION, type Recognition } from './services/Recognition.ts'
import { builtInVoice, silentVoice, type Voice } from './services/Voice.ts'
import { createDiskFiles, createMemoryFiles, type FileStore } from './storage/FileStore.ts'
import { RecordStore } from './storage/RecordStore.ts'

export interface World extends Recognition {
  records: RecordStore
  files: FileStore
  signingKey: string
  faults: Faults
  /**
   * Whether the server is used for tests. It then has the test routes under /_test, and fakes replace external services
   * that aren't connected. True if the server was started with `TEST_SWITCH=1`, and for a server in memory.
   */
  testSwitch: boolean
  /**
   * Whether a scene word, such as `#card`, makes the server play a situation. Otherwise it belongs to the user's text,
   * like any hashtag: #day1 跑了 5 公里. True with `SCENE_WORDS=1` and for tests.
   */
  playsScenes: boolean
  print: (line: string) => void
  /**
   * Most simulated waiting times are multiplied by this number, such as the pauses in which 小汐 types a reply. 1 is
   * natural, and 0 means no waiting.
   */
  pace: number
  /** The language model, if one is configured. Without it 小汐 only understands everyday requests. */
  model?: Model
  /** Searches the web and reads pages for the model. */
  web?: Web
  speak: Voice
}

export function createWorld(folder: string, testSwitch: boolean): World {
  return {
    records: new RecordStore(folder),
    files: createDiskFiles(join(folder, 'files')),
    signingKey: readSigningKey(folder),
    faults: new Faults(),
    testSwitch,
    playsScenes: testSwitch,
    print: console.log,
    pace: 1,
    ...(testSwitch ? FAKE_RECOGNITION : NO_RECOGNITION),
    speak: builtInVoice,
  }
}

/** A server that keeps everything in memory and prints nothing. */
export function createMemoryWorld(): World {
  return {
    records: new RecordStore(),
    files: createMemoryFiles(),
    signingKey: randomBytes(32).toString('hex'),
    faults: new Faults(),
    testSwitch: true,
    playsScenes: true,
    print: () => {},
    pace: 0,
    ...FAKE_RECOGNITION,
    speak: silentVoice,
  }
}

function readSigningKey(folder: string): string {
  const file = join(folder, 'signing-key')
  if (!existsSync(file)) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(`${file}.new`, randomBytes(32).toString('hex'), { mode: 0o600 })
    renameSync(`${file}.new`, file)
  }
  return readFileSync(file, 'utf8')
}
