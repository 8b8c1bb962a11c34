const randomDigits = (count: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + count)

export const shortId = (): string => randomDigits(5) + randomDigits(4)
