import { Flame } from 'lucide-react'
import { useState } from 'react'
import type { TtsVoice, TtsVoiceOptions } from '@/services/speech'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { ListGroup } from '@/ui/page/ListGroup'
import { SoundRow } from '../sound/SoundRow'
import type { VoicePreview } from './useVoicePreview'
import { categoryOf, voiceCategories } from './voiceCategories'

const ALL = 'all'
const GENDERS: Partial<Record<string, string>> = { female: '女声', male: '男声' }

interface TtsVoiceListProps {
  options: TtsVoiceOptions
  chosen: string
  onChoose: (id: string) => void
  preview: VoicePreview | undefined
  onPreview: (id: string) => void
}

export function TtsVoiceList({ options, chosen, onChoose, preview, onPreview }: TtsVoiceListProps) {
  const { voices } = options
  const [category, setCategory] = useState(ALL)
  const categories = [{ key: ALL, label: '全部', count: voices.length }, ...voiceCategories(options)]
  const shown = category === ALL ? voices : voices.filter((voice) => categoryOf(voice) === category)
  return (
    <section className="grid gap-3">
      <h2 className="flex justify-between px-1 text-xs text-muted-foreground">
        朗读音色<span>按活力值从高到低</span>
      </h2>
      <div role="group" aria-label="音色分类" className="flex flex-wrap gap-2">
        {categories.map(({ key, label, count }) => (
          <ChoiceChip key={key} isChosen={key === category} onClick={() => setCategory(key)}>
            {label} <small className="text-xs text-muted-foreground tabular-nums">{count}</small>
          </ChoiceChip>
        ))}
      </div>
      <ListGroup>
        <div role="radiogroup" aria-label="朗读音色">
          {shown.map((voice) => (
            <SoundRow
              key={voice.id}
              group="tts-voice"
              name={voice.name}
              isChosen={voice.id === chosen}
              onChoose={() => onChoose(voice.id)}
              preview={{
                ...previewButton(voice, preview?.voiceId === voice.id ? preview.phase : undefined),
                onPress: () => onPreview(voice.id),
              }}
            >
              <VoiceFacts voice={voice} />
            </SoundRow>
          ))}
        </div>
      </ListGroup>
    </section>
  )
}

function previewButton({ name }: TtsVoice, phase: VoicePreview['phase'] | undefined) {
  if (phase === 'generating') return { label: `正在生成${name}`, text: '生成中', isPlaying: false, isBusy: true }
  if (phase === 'playing') return { label: `停止试听${name}`, text: '停止', isPlaying: true }
  return { label: `试听${name}`, text: '试听', isPlaying: false }
}

function VoiceFacts({ voice }: { voice: TtsVoice }) {
  const { name, gender, categoryLabel, description, vitality = 0 } = voice
  return (
    <>
      <span className="flex flex-wrap items-center gap-x-2">
        {name}
        <span className="text-xs text-muted-foreground">
          {[GENDERS[gender], categoryLabel].filter(Boolean).join(' · ')}
        </span>
        {vitality > 0 && (
          <span
            title="活力值"
            aria-label={`活力值 ${vitality}`}
            role="img"
            className="inline-flex items-center gap-0.5 text-xs text-muted-foreground tabular-nums"
          >
            <Flame className="size-3.5" aria-hidden />
            {vitality}
          </span>
        )}
      </span>
      {description && <span className="mt-0.5 block truncate text-xs text-muted-foreground">{description}</span>}
    </>
  )
}
