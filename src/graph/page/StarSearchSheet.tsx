/*
 * Searches stars in a bottom sheet and opens the one that the user picks. The typed text goes to
 * `useStarSearch`, whose result selects one of four views: a notice, a spinner, a prompt to type,
 * or the list. A click on a row closes the sheet and opens its star.
 */
import { useState } from 'react'
import type { GraphNode } from '@/services/GraphApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SearchField } from '@/ui/page/SearchField'
import { Spinner } from '@/ui/page/Spinner'
import { useOpenStar } from '../stars/openStar'
import { colorMixAlpha, starTypeColor } from '../stars/starColors'
import { GRAPH_NODE_TYPE_LABELS, NAMELESS_STAR } from '../stars/starLabels'
import { useStarSearch } from '../stars/useStarSearch'

export function StarSearchSheet({ onClose }: { onClose: () => void }) {
  const [text, setText] = useState('')
  const { stars, isSearching, notice } = useStarSearch(text, 20)
  const openStar = useOpenStar()
  // Shared by the notice, the spinner and the prompt, so the text stays in the same place when one
  // replaces another.
  const note = 'grid justify-items-center gap-1 py-14 text-center text-sm text-muted-foreground'
  // The order of the cases matters. A notice hides both the spinner and older results. An empty
  // list without a notice leads to the prompt, so a text about a search without matches has to
  // come from `notice`.
  return (
    <BottomSheet open onClose={onClose} title="搜索岚汐" ariaLabel="搜索岚汐" contentClassName="min-h-80">
      <SearchField
        autoFocus
        aria-label="搜索岚汐关键词"
        placeholder="搜索人物、兴趣、事件…"
        value={text}
        onChange={setText}
      />
      {notice ? (
        <p role="status" className={note}>
          {notice}
        </p>
      ) : isSearching ? (
        <p className={note}>
          <Spinner label="搜索中" />
          搜索中…
        </p>
      ) : !stars.length ? (
        <p className={note}>
          <span className="text-foreground">输入关键词</span>
          找到你星空里的那颗岚汐
        </p>
      ) : (
        <ul className="-mx-2 pt-2">
          {stars.map((star) => (
            <li key={star.id}>
              <FoundStar
                star={star}
                onOpen={() => {
                  // In `ProfileGraphPage`, `onClose` only sets state. The sheet is removed after
                  // this handler has finished, so `openStar` still runs in the same click.
                  onClose()
                  openStar(star)
                }}
              />
            </li>
          ))}
        </ul>
      )}
    </BottomSheet>
  )
}

/**
 * The dot and its glow share the colour of the star's type. A type without an entry in the label
 * table shows its raw value instead of an empty space.
 */
function FoundStar({ star, onOpen }: { star: GraphNode; onOpen: () => void }) {
  const color = starTypeColor(star.type)
  return (
    <button
      type="button"
      onClick={onOpen}
      className="flex min-h-row w-full items-center gap-3 rounded-control px-2 py-2 text-left transition-colors hover:bg-fill"
    >
      <span
        aria-hidden
        className="size-2.5 shrink-0 rounded-full"
        style={{ background: color, boxShadow: `0 0 .625rem ${colorMixAlpha(color, 60)}` }}
      />
      <span className="min-w-0 grow">
        <span className="block truncate text-sm">{star.name || NAMELESS_STAR}</span>
        {star.content && <span className="block truncate text-xs text-muted-foreground">{star.content}</span>}
      </span>
      <span className="shrink-0 text-xs text-muted-foreground">{GRAPH_NODE_TYPE_LABELS[star.type] ?? star.type}</span>
    </button>
  )
}
