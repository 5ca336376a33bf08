/*
 * Connects the skill catalogue with one chat's selection: the catalogue fills the list, and
 * `skills` supplies the chosen slugs and the toggle. The sheet is open for as long as it is
 * mounted.
 */
import { SkillsPickerSheet } from './SkillsPickerSheet'
import type { useSelectedSkills } from './useSelectedSkills'
import { useSkillCatalogue } from './useSkillCatalogue'

interface ChatSkillsSheetProps {
  skills: ReturnType<typeof useSelectedSkills>
  onClose: () => void
}

/** Sheet in which the user chooses the skills for one chat. */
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
