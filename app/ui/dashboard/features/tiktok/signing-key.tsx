import { SecretKeyField } from '../../../shared/controls/secret-key-field.tsx'
import { toast } from '../../../shared/controls/toast.ts'
import { ask, reasonOf } from '../../../shared/local-server.ts'
import { forgetCheck } from './check/check-card.tsx'
import { loadSetup, setup } from './status.ts'

async function storeKey(apiKey: string): Promise<boolean> {
  try {
    await ask('POST /settings', { tiktokSign: { apiKey } })
    forgetCheck()
    await loadSetup()
    toast(apiKey ? 'Signing key saved' : 'Signing key removed', 'success', 2800)
    return true
  } catch (error) {
    toast(reasonOf(error, 'Save failed'), 'error')
    return false
  }
}

export function SigningKeyField() {
  return (
    <SecretKeyField
      name="signing key"
      label="Your own signing key (optional)"
      hint="An API key from eulerstream.com lets Zintra read your stream without a TikTok login."
      isSaved={setup.value.hasOwnKey}
      onStore={storeKey}
    />
  )
}
