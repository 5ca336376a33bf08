import { useState } from 'react'
import type { SkillPack } from '@/services/UserSkillsApi'

export type SelectedSkill = Pick<SkillPack, 'slug' | 'name'>

/** The skills that are selected in one chat. They stay selected after a message was sent. */
export function useSelectedSkills() {
  const [selected, setSelected] = useState<readonly SelectedSkill[]>([])
  const remove = (slug: string) => setSelected((skills) => skills.filter((skill) => skill.slug !== slug))
  return {
    selected,
    slugs: selected.map(({ slug }) => slug),
    remove,
    clear: () => setSelected([]),
    add: (added: readonly SelectedSkill[]) =>
      setSelected((skills) => [
        ...skills,
        ...added
          .filter(({ slug }) => !skills.some((skill) => skill.slug === slug))
          .map(({ slug, name }) => ({ slug, name })),
      ]),
    toggle: ({ slug, name }: SelectedSkill) =>
      selected.some((skill) => skill.slug === slug)
        ? remove(slug)
        : setSelected((skills) => [...skills, { slug, name }]),
  }
}
