import { useEffect, useRef } from 'preact/hooks'
import google from '../../../icons/google-g.svg'
import streamlabs from '../../../icons/streamlabs.svg'
import { usePanel } from '../../frame/shown.ts'
import { selectedVoice, tts, voices } from './state.ts'
import { ENGINE_NAMES, type ListedVoice, voiceOptionLabel } from './voice-labels.ts'

const BADGES = { google, streamlabs }
const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, Home: -Infinity, End: Infinity }

function VoiceName({ voice }: { voice: ListedVoice }) {
  const { engine, kokoroFallback, problem } = voice
  const silent = problem && <small title={problem}>can't speak now</small>
  if (!engine)
    return (
      <>
        <span>{voiceOptionLabel(voice)}</span>
        {silent}
      </>
    )
  const caveat = kokoroFallback
    ? 'falls back to a local voice if unavailable'
    : 'needs an internet connection'
  return (
    <>
      <img src={BADGES[engine]} alt={ENGINE_NAMES[engine]} title={`${ENGINE_NAMES[engine]} voice`} />
      <span>{voiceOptionLabel(voice)}</span>
      {silent || <small title={`Generated online (${caveat})`}>online</small>}
    </>
  )
}

export function VoiceList() {
  const { list } = voices.value
  const chosen = selectedVoice()
  const position = list.findIndex(({ id }) => id === chosen)
  const box = useRef<HTMLDivElement>(null)
  const { shown } = usePanel()

  // Not `scrollIntoView`, which would move the whole panel along.
  useEffect(() => {
    const view = box.current
    const row = view?.children[position] as HTMLElement | undefined
    if (!view || !row) return
    const least = row.offsetTop + row.offsetHeight - view.clientHeight
    view.scrollTop = Math.min(row.offsetTop, Math.max(least, view.scrollTop))
  }, [position, list, shown])

  function pressKey(event: KeyboardEvent) {
    const step = STEPS[event.key]
    const next = step && list[Math.min(list.length - 1, Math.max(0, position + step))]
    if (!next) return
    event.preventDefault()
    tts.edit({ voice: next.id })
  }

  return (
    <div class={`labelled ${tts.value.randomVoice ? 'tts-muted' : ''}`}>
      <div class="field-label">Voice</div>
      <div
        id="tts-voice-list"
        ref={box}
        role="listbox"
        tabIndex={0}
        aria-label="TTS voice"
        aria-activedescendant={position < 0 ? undefined : `tts-voice-${position}`}
        onKeyDown={pressKey}
      >
        {list.map((voice, index) => (
          // biome-ignore lint/a11y: the list keeps the focus and takes the keys for its rows
          <div
            key={voice.id}
            id={`tts-voice-${index}`}
            role="option"
            aria-selected={index === position}
            class={voice.problem ? 'tts-silent' : ''}
            onClick={() => tts.edit({ voice: voice.id })}
          >
            <VoiceName voice={voice} />
          </div>
        ))}
      </div>
      {list[position]?.problem && <p class="notice">{list[position].problem}</p>}
    </div>
  )
}
