import { createContext } from 'preact'
import { useContext } from 'preact/hooks'
import type { DashboardModule, Place, Section } from './module.ts'

export const Modules = createContext<readonly DashboardModule[]>([])

export function sectionsAt(modules: readonly DashboardModule[], place: Place): Section[] {
  return modules
    .flatMap(module => module.sections ?? [])
    .filter(section => section.place === place)
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
}

/** Whatever the features have brought for this place. */
export function Sections({ place }: { place: Place }) {
  return sectionsAt(useContext(Modules), place).map(({ View }, index) => <View key={index} />)
}
