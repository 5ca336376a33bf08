import { CalendarDays, User } from 'lucide-react'
import { useState } from 'react'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { formatSearchResultDay } from './formatSearchResultDay'
import { ImageSearchPreview } from './ImageSearchPreview'
import type { ImageSearchResult } from './useImageSearch'

interface ImageSearchResultsProps {
  results: readonly ImageSearchResult[]
  onDeleted: () => void
}

/** The search results as tiles, most similar first. */
export function ImageSearchResults({ results, onDeleted }: ImageSearchResultsProps) {
  const [selectedId, setSelectedId] = useState<string>()
  const selected = results.findIndex(({ id }) => id === selectedId)
  return (
    <>
      <ul className="grid grid-cols-2 gap-1 overflow-hidden rounded-card">
        {results.map((result) => (
          <li key={result.id}>
            <ResultTile result={result} onSelect={() => setSelectedId(result.id)} />
          </li>
        ))}
      </ul>
      {selected >= 0 && (
        <ImageSearchPreview
          results={results}
          index={selected}
          onSelect={(index) => setSelectedId(results[index]!.id)}
          onClose={() => setSelectedId(undefined)}
          onDeleted={onDeleted}
        />
      )}
    </>
  )
}

function ResultTile({ result, onSelect }: { result: ImageSearchResult; onSelect: () => void }) {
  const { url, aiDescription, createdAt, score, faces } = result
  return (
    <button
      type="button"
      onClick={onSelect}
      className="group relative block aspect-square w-full overflow-hidden bg-fill -outline-offset-2"
    >
      <OfflineAwareImage
        src={url}
        alt={aiDescription || '搜索结果'}
        loading="lazy"
        className="size-full object-cover"
      />
      <span className="absolute top-2 right-2 rounded-full bg-black/50 px-2 text-2xs text-white tabular-nums">
        {Math.round(score * 100)}%
      </span>
      <span className="absolute inset-x-0 bottom-0 grid gap-0.5 bg-linear-to-t from-black/70 px-2.5 pt-6 pb-2 text-left text-xs text-white opacity-0 transition-opacity duration-fast group-hover:opacity-100 group-focus-visible:opacity-100">
        <span className="flex items-center gap-1.5">
          <CalendarDays size={14} aria-hidden />
          {formatSearchResultDay(createdAt)}
        </span>
        {Boolean(faces?.length) && (
          <span className="flex items-center gap-1.5">
            <User size={14} aria-hidden className="shrink-0" />
            <span className="truncate">{faces!.map(({ personName }) => personName).join(', ')}</span>
          </span>
        )}
      </span>
    </button>
  )
}
