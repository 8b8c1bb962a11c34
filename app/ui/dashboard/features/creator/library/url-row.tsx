import { Button } from '../../../../shared/controls/button.tsx'
import { useCopy } from '../../../../shared/controls/use-copy.ts'

const COPIED_MS = 1600

/** The address of a Screen, or what to do to get one. */
export function UrlRow({ url, missing }: { url?: string; missing?: string }) {
  const { isCopied, copy } = useCopy(COPIED_MS)
  return (
    <div class="url-row">
      {url ? (
        <p class="url" title={url}>
          {url}
        </p>
      ) : (
        <p class="hint">{missing}</p>
      )}
      <Button
        small
        icon={isCopied ? 'check' : 'copy'}
        title={url ? 'Copy Screen URL' : missing}
        disabled={!url}
        onClick={() => copy(url!)}
      >
        {isCopied ? 'Copied' : 'Copy URL'}
      </Button>
    </div>
  )
}
