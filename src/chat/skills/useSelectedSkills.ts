import { useEffect, useState } from 'react'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import type { SkillPack } from '@/services/UserSkillsApi'

export type SelectedSkill = Pick<SkillPack, 'slug' | 'name'>

/** The skills that are selected in one chat. They stay selected after a message was sent. */
export function useSelectedSkills() {
  const [selected, setSelected] = useState<readonly SelectedSkill[]>([])
  // The chat stays mounted while the user renames or deletes a skill on another page.
  useEffect(
    () =>
      subscribeLocalFirstInvalidation((namespace, _, rewrite) => {
        if (namespace === 'skill-packs' && rewrite) setSelected(rewrite)
      }),
    [],
  )
  const remove = (slug: string) => setSelected((skills) => skills.filter((skill) => skill.slug !== slug))
  return {
    selected,
    slugs: selected.map(({ slug }) => slug),
    remove,
    clear: () => setSelected([]),
    add: (added: readonly SelectedSkill[]) =>
      setSelected((skills) => [...skills, ...added.filter(({ slug }) => !skills.some((skill) => skill.slug === slug))]),
    toggle: (wanted: SelectedSkill) =>
      selected.some(({ slug }) => slug === wanted.slug)
        ? remove(wanted.slug)
        : setSelected((skills) => [...skills, wanted]),
  }
}
