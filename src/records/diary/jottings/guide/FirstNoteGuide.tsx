import { Button } from '@/ui/form/Button'

const BEGINNINGS = [
  { title: '今天的开心事', prompt: '今天让我开心的是…' },
  { title: '一个新点子', prompt: '我突然想到…' },
  { title: '此刻的心情', prompt: '我现在觉得…' },
]

/** Shown to new users in place of an empty list. */
export function FirstNoteGuide({ onPick }: { onPick: (prompt: string) => void }) {
  return (
    <section className="m-auto flex flex-col items-center gap-4 py-10 text-center">
      <h2 className="text-lg font-semibold">今天想记点什么？</h2>
      <div className="flex flex-wrap justify-center gap-2">
        {BEGINNINGS.map(({ title, prompt }) => (
          <Button key={title} variant="outline" className="min-h-touch" onClick={() => onPick(prompt)}>
            {title}
          </Button>
        ))}
      </div>
      <p className="text-sm text-muted-foreground">随记可以找回原文，也能整理成日记。</p>
    </section>
  )
}
