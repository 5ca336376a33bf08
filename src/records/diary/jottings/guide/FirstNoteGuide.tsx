import { useEffect, useEffectEvent, useState } from 'react'
import { InspirationSheet } from '@/chat/screen/promptSheet/InspirationSheet'
import { Button } from '@/ui/form/Button'
import { WRITING_TEMPLATES } from './writingTemplates'

const BEGINNINGS = [
  { title: '今天的开心事', prompt: '今天让我开心的是…' },
  { title: '一个新点子', prompt: '我突然想到…' },
  { title: '此刻的心情', prompt: '我现在觉得…' },
]

/** Stands where a new user's jottings will be. */
export function FirstNoteGuide({ onPick }: { onPick: (prompt: string) => void }) {
  const [isOpen, setIsOpen] = useState(false)
  const [picked, setPicked] = useState('')
  const write = useEffectEvent(() => {
    onPick(picked)
    setPicked('')
  })
  useEffect(() => {
    if (!picked) return
    // The closed sheet gives the focus back in this turn; the field is to have it in the end.
    const timer = setTimeout(() => write())
    return () => clearTimeout(timer)
  }, [picked])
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
      <Button variant="link" size="sm" onClick={() => setIsOpen(true)}>
        更多写法
      </Button>
      <InspirationSheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        items={WRITING_TEMPLATES}
        onPick={({ prompt }) => {
          setIsOpen(false)
          setPicked(prompt)
        }}
      />
    </section>
  )
}
