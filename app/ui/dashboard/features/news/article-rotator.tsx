import { useEffect, useState } from 'preact/hooks'
import type { Article } from '#contracts/features/news.ts'
import { desktop } from '../../../shared/desktop-api.ts'
import { openLink } from '../../../shared/open-link.ts'
import { useInSight } from './in-sight.ts'

const ROTATION_MS = 7000

function Thumbnail({ image, alt }: Article) {
  const [isBroken, setBroken] = useState(false)
  return image && !isBroken ? <img src={image} alt={alt} onError={() => setBroken(true)} /> : null
}

export function ArticleRotator() {
  const inSight = useInSight()
  const [articles, setArticles] = useState<Article[]>([])
  const [index, setIndex] = useState(0)
  useEffect(() => {
    if (!inSight || articles.length === 1) return
    if (articles.length === 0) {
      void desktop?.getArticles().then(feed => feed?.length && setArticles(feed))
      return
    }
    const timer = setInterval(() => setIndex(shown => (shown + 1) % articles.length), ROTATION_MS)
    return () => clearInterval(timer)
  }, [inSight, articles])

  const article = articles[index]
  if (!article) return null
  const meta = [article.date, article.author].filter(Boolean).join(' · ')
  return (
    <section class="card news-card">
      <h2>Zintra Articles</h2>
      <p class="soft">
        Find overlay setup help, stream interaction ideas, product walkthroughs, and release notes.
      </p>
      <button type="button" class="article" onClick={() => openLink(article.href)}>
        <Thumbnail key={index} {...article} />
        <b>{article.title}</b>
        {meta && <span class="hint">{meta}</span>}
        <span class="soft">{article.excerpt}</span>
        <span class="read">Read on {new URL(article.href).host}</span>
      </button>
    </section>
  )
}
