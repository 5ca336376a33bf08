import { useState } from 'react'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { ExpertAvatar } from './ExpertAvatar'
import type { ExpertAgent } from './useExpertAgents'

interface AgentProfileDialogProps {
  /** The dialog is closed while this is undefined. */
  agent: ExpertAgent | undefined
  onClose: () => void
}

export function AgentProfileDialog({ agent, onClose }: AgentProfileDialogProps) {
  const [shown, setShown] = useState(agent)
  // Keeps the content while the dialog fades out.
  if (agent && agent !== shown) setShown(agent)
  return (
    <Dialog open={!!agent} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="max-w-sm">{shown && <Profile agent={shown} />}</DialogContent>
    </Dialog>
  )
}

const Profile = ({ agent }: { agent: ExpertAgent }) => (
  <div className="grid justify-items-center gap-3 text-center">
    <ExpertAvatar
      name={agent.name}
      src={agent.avatar}
      isSteward={agent.isCore}
      size="lg"
      className="size-20 text-2xl"
    />
    <DialogHeader className="items-center text-center">
      <DialogTitle className="flex items-center justify-center gap-2">
        {agent.name}
        <span className="rounded-full bg-fill px-2 py-0.5 text-xs font-normal text-muted-foreground">
          {agent.isCore ? '管家' : '专家'}
        </span>
      </DialogTitle>
      <DialogDescription>{[agent.title, agent.domain].filter(Boolean).join(' · ')}</DialogDescription>
    </DialogHeader>
    {agent.description && <p className="text-sm whitespace-pre-line">{agent.description}</p>}
    {!!agent.tags?.length && (
      <ul aria-label="擅长" className="flex flex-wrap justify-center gap-2">
        {agent.tags.map((tag) => (
          <li key={tag} className="flex h-6.5 items-center rounded-full bg-fill px-2.5 text-xs">
            {tag}
          </li>
        ))}
      </ul>
    )}
  </div>
)
