import { useRef, useState } from 'preact/hooks'
import {
  SOCIALS_HANDLE_MAX,
  SOCIALS_LABEL_MAX,
  type SocialAccount,
} from '#contracts/settings/socials-overlay.ts'
import { parse, SOCIAL_INPUT_MAX } from '#contracts/socials/links.ts'
import { clean, isValid, nameFor, platformOf } from '#contracts/socials/platforms.ts'
import { Field } from '../../../shared/controls/field.tsx'
import { TextField } from '../../../shared/controls/text-field.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { editAccount, isBlank } from './editing.ts'
import { PlatformTile } from './platform-tile.tsx'
import { refusalOf } from './refusal.ts'

export const nameOf = ({ platform, label }: SocialAccount) => nameFor(platform, label) || platform

function problemOf(account: SocialAccount): string | undefined {
  if (!platformOf(account.platform)) return 'This social needs a newer Zintra version.'
  if (isBlank(account)) return 'Enter a handle, or remove this social.'
  if (isValid(account.platform, account.handle)) return undefined
  const name = nameOf(account)
  return `That doesn't look like ${/^([aeiou]|x$)/i.test(name) ? 'an' : 'a'} ${name} handle.`
}

export function AccountFields({ account }: { account: SocialAccount }) {
  const { platform: id } = account
  const platform = platformOf(id)
  const name = nameOf(account)
  const input = useRef<HTMLInputElement>(null)
  const [refusal, setRefusal] = useState('')

  function setHandle(handle: string): void {
    const isFilledIn = isBlank(account) && clean(handle) !== ''
    setRefusal('')
    editAccount(id, { handle, enabled: account.enabled || isFilledIn })
  }

  function applyText(text: string): void {
    const parsed = parse(text, id)
    const refused = refusalOf(parsed, id)
    if (refused) setRefusal(refused)
    else setHandle(parsed?.handle ?? clean(text))
  }

  function paste(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text')
    if (!text) return
    event.preventDefault()
    applyText(text)
  }

  function setShown(enabled: boolean): void {
    editAccount(id, { enabled })
    if (enabled && isBlank(account)) input.current?.focus()
  }

  return (
    <>
      <PlatformTile id={id} />
      {platform?.custom ? (
        <TextField
          label="Custom label"
          hideLabel
          placeholder="Label"
          maxLength={SOCIALS_LABEL_MAX}
          value={account.label}
          onChange={label => editAccount(id, { label })}
        />
      ) : (
        <b>{name}</b>
      )}
      <Field label={`${name} handle`} hideLabel error={refusal || problemOf(account)}>
        {link => (
          <div class="field prefixed-field">
            {platform?.prefix && <span>{platform.prefix}</span>}
            <input
              {...link}
              ref={input}
              dir="auto"
              disabled={!platform}
              value={account.handle}
              placeholder={platform?.placeholder ?? 'handle or profile link'}
              // Where no link is shortened to a name, what is typed is saved as it stands.
              maxLength={platform?.hosts.length ? SOCIAL_INPUT_MAX : SOCIALS_HANDLE_MAX}
              autocomplete="off"
              spellcheck={false}
              onInput={event => setHandle(event.currentTarget.value)}
              onChange={event => applyText(event.currentTarget.value)}
              onPaste={paste}
            />
          </div>
        )}
      </Field>
      <Switch
        label={`Show ${name}`}
        hideLabel
        disabled={!platform}
        value={account.enabled}
        onChange={setShown}
      />
    </>
  )
}
