import { CommandPalette } from './CommandPalette'
import { buildCommandPaletteItems, type CommandPaletteItem } from './commands'

interface AllCommandsPaletteProps {
  typed: string
  recentHrefs: string[]
  onClose: () => void
  onSelect: (item: CommandPaletteItem) => void
}

export const AllCommandsPalette = ({ recentHrefs, ...handlers }: AllCommandsPaletteProps) => (
  <CommandPalette commands={buildCommandPaletteItems({ recentHrefs })} {...handlers} />
)
