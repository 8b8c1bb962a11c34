export interface ChoosePathEvents {
  'choose-path-state': (state: unknown) => void
}
