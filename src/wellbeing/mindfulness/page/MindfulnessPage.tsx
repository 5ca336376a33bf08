/*
 * Loads the exercise catalog and the session history and runs the chosen exercise in a breathing
 * or meditation player. The address gives the first exercise and its duration, and a change of the
 * address starts the page over. `Mindfulness` owns the queries and the history sheet, while
 * `Practice` owns the choice of exercise, the voice settings and whether a run is going on. The
 * player reports starts and stops through `onRunningChange`, which also drives the white noise.
 */
import { AudioLines, Volume2, VolumeX } from 'lucide-react'
import { useState } from 'react'
import { useSearch } from 'wouter'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { startWhiteNoiseIfEnabled } from '@/plugins/whiteNoise/startWhiteNoiseIfEnabled'
import { useWhiteNoiseStore } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import { WhiteNoiseSwitch } from '@/plugins/whiteNoise/WhiteNoiseSwitch'
import { QuickButton } from '@/ui/form/QuickButton'
import { VelmorineCalm } from '@/ui/icons/brandIcons'
import { RecordStates } from '@/ui/page/RecordStates'
import { Spinner } from '@/ui/page/Spinner'
import { MindfulnessApi, type MindfulnessCatalog } from '../MindfulnessApi'
import { BreathingPlayer } from '../player/BreathingPlayer'
import { MeditationPlayer } from '../player/MeditationPlayer'
import { ExercisePicker } from './ExercisePicker'
import { GuidanceVoiceSheet } from './GuidanceVoiceSheet'
import { leaveMindfulness, MindfulnessStage } from './MindfulnessStage'
import { RelaxationHistorySheet } from './RelaxationHistorySheet'

const VOICE_KEY = 'velmorine-mindfulness-voice'
const FAILED = '加载失败，请稍后重试'

/** Breathing exercises and meditations. The address may contain the exercise to start with, and its duration. */
export function MindfulnessPage() {
  const search = useSearch()
  // The key remounts everything below when the query string changes. `Practice` reads the wished
  // exercise only into its initial state, so a new address would otherwise not change the
  // exercise.
  return <Mindfulness key={search} search={search} />
}

function Mindfulness({ search }: { search: string }) {
  const catalog = useLocalFirstQuery({
    key: ['mindfulness', 'catalog'],
    schema: 1,
    fetcher: MindfulnessApi.getCatalog,
    policy: { ttlMs: 24 * 3600_000 },
  })
  const history = useLocalFirstQuery({
    key: ['mindfulness', 'history'],
    schema: 1,
    fetcher: MindfulnessApi.getSessions,
  })
  const [isHistoryOpen, setHistoryOpen] = useState(false)
  // A catalog without exercises counts as missing. `Practice` is therefore rendered only with at
  // least one exercise and can fall back to `exercises[0]`. The history button is also held back
  // until then.
  const known = catalog.data?.exercises?.length ? catalog.data : undefined
  return (
    <MindfulnessStage onHistory={known && (() => setHistoryOpen(true))}>
      <RecordStates
        query={{ ...catalog, data: known }}
        loading={<Spinner className="m-auto" />}
        failed={FAILED}
        offline={{ description: '联网后打开过一次，断网也能练习' }}
        icon={VelmorineCalm}
        gone={FAILED}
        exit={{ label: '返回', onPress: leaveMindfulness }}
      >
        {(shown) => <Practice catalog={shown} wish={readWish(search)} />}
      </RecordStates>
      <RelaxationHistorySheet
        open={isHistoryOpen}
        onClose={() => setHistoryOpen(false)}
        history={history}
        exercises={known?.exercises ?? []}
      />
    </MindfulnessStage>
  )
}

interface Wish {
  exerciseId: string | null
  /** The duration for the exercise `exerciseId`, in seconds. Other exercises start with their default duration. */
  length: number | undefined
}

function readWish(search: string): Wish {
  const params = new URLSearchParams(search)
  // "450" gives 450 and "90.5" gives 90. A missing, unreadable, zero or negative value gives
  // undefined, so that the default duration is used.
  const length = Number.parseInt(params.get('duration') ?? '', 10)
  return { exerciseId: params.get('type'), length: Number.isSafeInteger(length) && length > 0 ? length : undefined }
}

function Practice({ catalog, wish }: { catalog: MindfulnessCatalog; wish: Wish }) {
  const { exercises, voices = [] } = catalog
  // May be null or an id that the catalog does not contain. The next line then takes the first
  // exercise.
  const [chosenId, setChosenId] = useState(wish.exerciseId)
  const exercise = exercises.find(({ id }) => id === chosenId) ?? exercises[0]!
  const [isVoiceOn, setVoiceOn] = useState(true)
  const [voiceId, setVoiceId] = useState(() => keyValueStore.read(VOICE_KEY) ?? '')
  const [isVoiceSheetOpen, setVoiceSheetOpen] = useState(false)
  // Only names the voice on the button, with the first voice as the fallback. The player and the
  // sheet receive `voiceId` itself.
  const shownVoice = voices.find(({ id }) => id === voiceId) ?? voices[0]
  const isBreathing = exercise.type === 'breathing'
  // The player is mounted with the exercise id as its key, so two meditations in a row do not
  // share a player's state. Its length comes from the address only while the exercise named there
  // is selected. Coming back to that exercise applies the length again.
  const Player = isBreathing ? BreathingPlayer : MeditationPlayer
  const [isRunning, setRunning] = useState(false)
  // Keeps the white noise in step with the run: it starts with the run if the user has enabled it,
  // and pauses when the run stops. The store is read directly because this happens in an event and
  // needs no new render.
  const changeRunning = (isNowRunning: boolean) => {
    setRunning(isNowRunning)
    if (isNowRunning) startWhiteNoiseIfEnabled()
    else useWhiteNoiseStore.getState().pause()
  }
  const choose = (id: string) => {
    // Choosing another exercise ends the current run.
    if (isRunning && id !== exercise.id) changeRunning(false)
    // Choosing the current exercise again leaves the player's key unchanged, so a run simply goes
    // on.
    setChosenId(id)
    setVoiceSheetOpen(false)
  }
  return (
    <div className="flex grow flex-col items-center px-gutter pt-2 pb-[calc(var(--safe-area-bottom)+.75rem)] tablet:pb-8">
      <ExercisePicker exercises={exercises} exercise={exercise} onChoose={choose} />
      <p className="mt-3 max-w-72 text-center text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
        {exercise.description}
      </p>
      <div className="my-auto flex flex-col items-center py-6">
        <Player
          key={exercise.id}
          exercise={exercise}
          length={(exercise.id === wish.exerciseId && wish.length) || exercise.defaultDuration}
          voiceId={voiceId}
          isVoiceOn={isVoiceOn}
          onRunningChange={changeRunning}
        />
      </div>
      <div role="group" aria-label="声音" data-keep-clear="edge" className="flex justify-center gap-8">
        <QuickButton
          icon={isVoiceOn ? <Volume2 aria-hidden /> : <VolumeX aria-hidden />}
          isOn={isVoiceOn}
          aria-label={isVoiceOn ? '关闭语音' : '开启语音'}
          onClick={() => setVoiceOn(!isVoiceOn)}
        >
          语音
        </QuickButton>
        {!isBreathing && voices.length > 1 && (
          <QuickButton
            icon={<AudioLines aria-hidden />}
            aria-label="选择引导音色"
            aria-haspopup="dialog"
            onClick={() => setVoiceSheetOpen(true)}
          >
            {shownVoice?.name}
          </QuickButton>
        )}
        <WhiteNoiseSwitch isRunning={isRunning} isNamedByPress />
      </div>
      <GuidanceVoiceSheet
        open={isVoiceSheetOpen}
        onClose={() => setVoiceSheetOpen(false)}
        voices={voices}
        voiceId={voiceId}
        onChoose={(id) => {
          // Stored as well as set, because the state is filled from the store only when `Practice`
          // mounts. The next visit then starts with this voice.
          keyValueStore.write(VOICE_KEY, id)
          setVoiceId(id)
        }}
      />
    </div>
  )
}
