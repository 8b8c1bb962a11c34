import { render } from 'preact'
import { useState } from 'preact/hooks'
import './onboarding.css'
import { LEGAL } from '#contracts/legal-copy.ts'
import { desktop } from '../shared/desktop-api.ts'
import { WindowButtons } from '../shared/window-buttons.tsx'
import logo from '../zintra-logo.svg'
import { Agreements, type Answers } from './agreements.tsx'
import { Installing, runProgress } from './installing.tsx'

const SCREENS = ['welcome', 'legal', 'installing'] as const

const NO_BRIDGE = 'Setup is unavailable right now. Please relaunch Zintra.'
const REFUSED = 'We could not save your agreement. Make sure all three boxes are checked, then try again.'

function Onboarding() {
  const [screen, setScreen] = useState<(typeof SCREENS)[number]>('welcome')
  const [answers, setAnswers] = useState<Answers>({ terms: 'locked', privacy: 'locked', age: 'off' })
  const [error, setError] = useState('')
  const [percent, setPercent] = useState(0)

  async function submit() {
    if (!desktop) return setError(NO_BRIDGE)
    setError('')
    setScreen('installing')
    await runProgress(setPercent)
    const consent = { acceptedVersion: LEGAL.version, accepted18Plus: answers.age === 'on' }
    const { ok } = await desktop.setConsent(consent).catch(() => ({ ok: false }))
    // Accepted: the core process closes this window and shows the dashboard.
    if (ok) return
    setError(REFUSED)
    setScreen('legal')
  }

  return (
    <>
      <header>
        <img class="window-name" src={logo} alt="" width="24" height="24" />
        <strong class="window-name">Zintra</strong>
        <ol class="steps" aria-hidden="true">
          {SCREENS.map((name, index) => (
            <li
              key={name}
              class={index < SCREENS.indexOf(screen) ? 'done' : name === screen ? 'current' : ''}
            />
          ))}
        </ol>
        <WindowButtons resizable={false} />
      </header>
      {screen === 'welcome' && (
        <main class="welcome">
          <img src={logo} alt="" width="112" height="112" />
          <p class="kicker">Welcome</p>
          <h1>Let's set up Zintra</h1>
          <p class="soft">
            A few quick agreements and you're ready to make your stream feel a little more magical.
          </p>
          <button type="button" class="button primary" autofocus onClick={() => setScreen('legal')}>
            Get started
          </button>
        </main>
      )}
      {screen === 'legal' && (
        <Agreements
          answers={answers}
          error={error}
          onAnswer={answer => setAnswers(last => ({ ...last, ...answer }))}
          onAccept={submit}
          onBack={() => setScreen('welcome')}
        />
      )}
      {screen === 'installing' && <Installing percent={percent} />}
    </>
  )
}

document.title = 'Welcome to Zintra'
render(<Onboarding />, document.body)
