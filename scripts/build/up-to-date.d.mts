export const STAMP: string
export function isUpToDate(): boolean
