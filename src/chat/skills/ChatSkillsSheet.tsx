import { SkillsPickerSheet } from './SkillsPickerSheet'
import type { useSelectedSkills } from './useSelectedSkills'
import { useSkillCatalogue } from './useSkillCatalogue'

interface ChatSkillsSheetProps {
  skills: ReturnType<typeof useSelectedSkills>
  onClose: () => void
}

/** Chooses the skills of one chat. */
export const ChatSkillsSheet = ({ skills, onClose }: ChatSkillsSheetProps) => {
  const { reload, ...catalogue } = useSkillCatalogue()
  return (
    <SkillsPickerSheet
      open
      onClose={onClose}
      {...catalogue}
      onRetry={reload}
      selectedSlugs={skills.slugs}
      onToggle={skills.toggle}
    />
  )
}
