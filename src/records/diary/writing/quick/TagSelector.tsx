import { Plus, Sparkles, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { TagsApi } from '@/services/TagsApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { TagChip } from '@/ui/form/TagChip'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Spinner } from '@/ui/page/Spinner'
import { useStableHandlers } from '@/ui/useStableHandlers'

interface TagSelectorProps {
  selectedTags: readonly string[]
  onTagsChange: (names: string[]) => void
  /** The text for which the assistant suggests tags. */
  content: string
}

const OFFERED = 8
const WORTH_ASKING = 10

const logFailure = (what: string) => (failure: unknown) =>
  appLogger.error(`[Diaries] Failed to ${what}`, { error: failureText(failure) })

/** The tags of a text: the user's own, suggested ones and new ones. */
export function TagSelector({ selectedTags, onTagsChange, content }: TagSelectorProps) {
  const [all, setAll] = useState<string[]>([])
  useEffect(() => {
    TagsApi.getAll().then((tags) => setAll(tags.map(({ name }) => name)), logFailure('load tags'))
  }, [])
  const { suggestions, isLoading } = useTagSuggestions(content)
  const isFree = (name: string) => !selectedTags.includes(name)
  const toggle = (name: string) =>
    onTagsChange(isFree(name) ? [...selectedTags, name] : selectedTags.filter((each) => each !== name))
  // Creating a tag takes a moment, in which the user may have selected others. This handler always has the current
  // ones.
  const { onCreated } = useStableHandlers({
    onCreated: (name: string) => {
      setAll((names) => [...names, name])
      onTagsChange([...selectedTags, name])
    },
  })
  const suggested = suggestions.filter(isFree)
  const chip = (name: string) => <TagChip key={name} name={name} showHash={false} onClick={() => toggle(name)} />
  return (
    <section aria-label="标签" className="grid gap-2.5">
      <h3 className="text-sm">标签{selectedTags.length > 0 && `(${selectedTags.length})`}</h3>
      {selectedTags.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {selectedTags.map((name) => (
            <span key={name} className="inline-flex items-center">
              {chip(name)}
              <button
                type="button"
                aria-label={`移除标签 ${name}`}
                onClick={() => toggle(name)}
                className={`${TOUCH_AREA} grid size-6 place-items-center text-muted-foreground`}
              >
                <X size={12} aria-hidden />
              </button>
            </span>
          ))}
        </div>
      )}
      <div className="flex flex-wrap gap-2">{all.filter(isFree).slice(0, OFFERED).map(chip)}</div>
      {suggested.length > 0 && (
        <div className="flex flex-wrap items-center gap-2">
          <span className="inline-flex items-center gap-1 text-xs text-muted-foreground">
            <Sparkles size={14} aria-hidden />
            AI推荐
            {isLoading && <Spinner />}
          </span>
          {suggested.map(chip)}
        </div>
      )}
      <NewTag onCreated={onCreated} />
    </section>
  )
}

/** Requests new suggestions whenever the text changes. Only the latest response is used. */
function useTagSuggestions(content: string) {
  const [answer, setAnswer] = useState<{ content: string; names: string[] }>({ content: '', names: [] })
  const isWorthAsking = content.length > WORTH_ASKING
  useEffect(() => {
    if (!isWorthAsking) return undefined
    let isOutdated = false
    const settle = (names?: string[]) => {
      if (!isOutdated) setAnswer((known) => ({ content, names: names ?? known.names }))
    }
    TagsApi.suggest<{ suggested?: string[] }>(content).then(
      ({ suggested = [] }) => settle(suggested),
      (failure: unknown) => {
        logFailure('load suggestions')(failure)
        settle()
      },
    )
    return () => {
      isOutdated = true
    }
  }, [content, isWorthAsking])
  return { suggestions: isWorthAsking ? answer.names : [], isLoading: isWorthAsking && answer.content !== content }
}

function NewTag({ onCreated }: { onCreated: (name: string) => void }) {
  const [name, setName] = useState('')
  const [isCreating, setIsCreating] = useState(false)
  const create = async () => {
    if (!name.trim() || isCreating) return
    setIsCreating(true)
    try {
      onCreated((await TagsApi.create({ name: name.trim() })).name)
      // Empties the field, unless the user has typed the next name meanwhile.
      setName((now) => (now === name ? '' : now))
    } catch (failure) {
      logFailure('create tag')(failure)
    }
    setIsCreating(false)
  }
  return (
    <div className="flex gap-2">
      <Input
        value={name}
        placeholder="新建标签..."
        aria-label="新建标签"
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return
          event.preventDefault()
          void create()
        }}
      />
      <Button variant="outline" busy={isCreating} disabled={!name.trim()} onClick={() => void create()}>
        {!isCreating && <Plus size={16} aria-hidden />}
        添加
      </Button>
    </div>
  )
}
