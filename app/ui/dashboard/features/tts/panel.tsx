import './tts.css'
import { Select } from '../../../shared/controls/select.tsx'
import { Slider } from '../../../shared/controls/slider.tsx'
import { Checkbox, Switch } from '../../../shared/controls/toggles.tsx'
import { PanelHead } from '../../frame/panel-head.tsx'
import { GoogleKey } from './google-key.tsx'
import { AllowedUsers, CommentTypes, SpamProtection } from './rules.tsx'
import { SpecialUsers } from './special-users.tsx'
import { changeLanguage, editNow, languages, pendingLanguage, tts } from './state.ts'
import { VoiceList } from './voice-list.tsx'
import { VoiceTester } from './voice-tester.tsx'

function VoiceSettings() {
  return (
    <section class="card stack">
      <h2>Voice Settings</h2>
      <Select
        label="Language"
        options={languages.value.map(({ code, label }) => ({ value: code, label }))}
        disabled={!tts.isKnown}
        value={pendingLanguage.value ?? tts.value.language}
        onChange={changeLanguage}
      />
      <VoiceList />
      <Checkbox
        label="Random Voice"
        {...tts.field('randomVoice')}
        onChange={randomVoice => editNow({ randomVoice })}
      />
      <Slider label="Volume" min={0} max={100} unit="%" {...tts.field('volume')} />
    </section>
  )
}

export const OverlayNote = () => (
  <p class="hint">
    The overlay has a voice of its own. To hear each line once, set its Volume to 0 in Customize.
  </p>
)

export function TtsPanel() {
  return (
    <>
      <PanelHead title="TTS" text="Chat messages, read aloud from this window." />
      <div class="tts-panel">
        <div class="stack">
          <section class="card" aria-label="TTS">
            <Switch
              label="Enabled"
              hint="Reads eligible chat messages out loud."
              {...tts.field('enabled')}
              onChange={enabled => editNow({ enabled })}
            />
          </section>
          <VoiceTester />
          <VoiceSettings />
          <GoogleKey />
        </div>
        <div class="stack">
          <AllowedUsers />
          <SpecialUsers />
          <CommentTypes />
          <SpamProtection />
        </div>
      </div>
    </>
  )
}
