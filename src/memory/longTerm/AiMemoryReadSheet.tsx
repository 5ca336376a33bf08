import { ReadonlyMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import type { AiMemory } from '@/services/memoriesApi'
import { Button } from '@/ui/form/Button'
import { SheetClose, SheetTitle } from '@/ui/overlays/Sheet'
import { MemorySheet } from './MemorySheet'

export const AiMemoryReadSheet = ({ memory, onClose }: { memory: AiMemory; onClose: () => void }) => (
  <MemorySheet onClose={onClose}>
    <header className="flex shrink-0 items-center justify-between py-1 pr-2 pl-5">
      <SheetTitle>长期记忆</SheetTitle>
      <SheetClose asChild>
        <Button variant="link">关闭</Button>
      </SheetClose>
    </header>
    <div className="min-h-0 overflow-y-auto overscroll-contain px-5 pt-1 pb-4 wrap-anywhere">
      <ReadonlyMarkdownView content={memory.content} />
    </div>
  </MemorySheet>
)
