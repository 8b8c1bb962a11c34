import type { CreatorOverlay } from '../../../../../../contracts/features/creator.ts'

/** The editor brings its own save dialog and saved toast. It is mounted anew for each design that is opened. */
export interface EditorProps {
  /** What it starts from; none for a new design, which the editor gives an id. Later changes of it are not read. */
  overlay?: CreatorOverlay
  /** Resolves once the server has stored it, and rejects with the reason otherwise. Must not remount the editor. */
  onSave(overlay: CreatorOverlay): Promise<unknown>
  /** Shows the library. */
  onBack(): void
}
