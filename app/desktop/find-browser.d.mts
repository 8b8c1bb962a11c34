export function extraFlags(): string[]
export function findBrowser(): string | undefined
