/** A picture of one colour, drawn in the colour of the text around it. */
export function Icon({ address }: { address: string }) {
  return <i class="icon" style={{ maskImage: `url(${JSON.stringify(address)})` }} />
}
