/** A feature that this build doesn't have says so, in one line, where it will stand. */
export function NotBuilt({ title, children }: { title: string; children: string }) {
  return (
    <section class="card not-built">
      <h2>{title}</h2>
      <p class="soft">{children}</p>
    </section>
  )
}
