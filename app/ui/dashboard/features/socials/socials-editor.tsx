import './socials-editor.css'
import { useState } from 'preact/hooks'
import { SOCIALS_MAX_ACCOUNTS } from '#contracts/settings/socials-overlay.ts'
import { OPTION_NAMES, transitionFor } from '#contracts/socials/look.ts'
import { isValid, SOCIAL_PLATFORMS } from '#contracts/socials/platforms.ts'
import { Button } from '../../../shared/controls/button.tsx'
import { Glyph } from '../../../shared/controls/glyph.tsx'
import { Switch } from '../../../shared/controls/toggles.tsx'
import { useUnsavedDraft } from '../../../shared/unsaved-draft.ts'
import { useCustomize } from '../../frame/cards/card-view.tsx'
import { jumpTo } from '../../frame/jump-to.ts'
import { AccountList } from './account-list.tsx'
import {
  edit,
  edited,
  hasBlankAccount,
  hasSomethingToShow,
  isBlank,
  isNudging,
  isReady,
  look,
  saveError,
  shownCount,
} from './editing.ts'
import { isAdded, Picker } from './picker.tsx'
import { counted } from './screen-time.ts'
import { Timing } from './timing.tsx'

function summary(): string {
  const broken = edited.value.accounts.filter(
    account => !isBlank(account) && !isValid(account.platform, account.handle),
  ).length
  const fixes = broken > 0 ? `, ${broken} ${broken === 1 ? 'needs' : 'need'} a fix` : ''
  return `${counted(shownCount.value, 'account')} on${fixes}. Settings save automatically.`
}

function Accounts() {
  const [isPicking, setPicking] = useState(false)
  const count = edited.value.accounts.length
  const isFull = count >= SOCIALS_MAX_ACCOUNTS || SOCIAL_PLATFORMS.every(isAdded)
  return (
    <div class="socials-part stack">
      <div>
        <h3>Accounts</h3>
        <p class="hint">Add a social, then drag to reorder.</p>
      </div>
      <AccountList />
      <div class="row">
        <Button
          id="socials-add"
          kind="tinted"
          icon="add"
          disabled={!isReady.value || isFull}
          onClick={() => setPicking(true)}
        >
          Add Social
        </Button>
        <span class="soft socials-grow" role="status">
          {counted(count, 'social')} added
        </span>
        <p id="socials-count" class="hint">
          {isReady.value ? summary() : 'Settings save automatically.'}
        </p>
      </div>
      {isPicking && <Picker onClose={() => setPicking(false)} />}
    </div>
  )
}

function Look() {
  const { layout, skin, transition, position, scale } = look.value
  const { layouts, skins, transitions, positions } = OPTION_NAMES
  const customizing = useCustomize('socials')
  const viewOverlay = () =>
    jumpTo({ panel: 'overlays', card: 'ov-socials-card', focus: 'ov-socials-stream-tools-btn' })
  return (
    <div class="socials-part stack">
      <h3>Look</h3>
      <div
        class="row"
        onAnimationEnd={() => {
          isNudging.value = false
        }}
      >
        <div class="socials-grow">
          <b id="socials-look-name">
            {[layouts[layout], skins[skin], transitions[transitionFor(layout, transition)]].join(' · ')}
          </b>
          <p class="hint">
            {positions[position]}, {scale}%. Layout, skin, motion, position, font and colors.
          </p>
        </div>
        <Button
          id="socials-overlay-shortcut"
          class={isNudging.value ? 'is-ready' : ''}
          kind="primary"
          icon="eye"
          onClick={viewOverlay}
        >
          View my overlay
          <Glyph name="sparkle" />
        </Button>
        <Button icon="edit" {...customizing}>
          Customize look
        </Button>
      </div>
      {hasSomethingToShow.value && (
        <p id="socials-preview-ready" class="row">
          <Glyph name="sparkle" />
          Your socials are ready to preview!
        </p>
      )}
    </div>
  )
}

export function SocialsEditor() {
  useUnsavedDraft('Socials', hasBlankAccount())
  return (
    <section
      id="stream-tools-socials"
      class={`card stack socials-editor ${isReady.value ? '' : 'is-loading'}`}
      inert={!isReady.value}
    >
      <header class="row">
        <h2 class="socials-grow">Socials</h2>
        <div title="Turns the Socials overlay on or off.">
          <Switch label="Enabled" value={edited.value.enabled} onChange={enabled => edit({ enabled })} />
        </div>
      </header>
      {saveError.value && (
        <p id="socials-error" class="notice" role="alert">
          {saveError.value}
        </p>
      )}
      <Accounts />
      <Look />
      <Timing />
    </section>
  )
}
