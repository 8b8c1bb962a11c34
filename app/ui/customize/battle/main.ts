import { openCustomizeDraft } from '../../shared/customize/frame.tsx'
import { reasonOf } from '../../shared/local-server.ts'
import { type Draft, draftOf, form } from './form.ts'

openCustomizeDraft<Draft>({
  ...form,
  name: 'Battle Feed',
  texts: {
    previewTitle: 'Live Preview',
    previewNote: 'Demo loop in customize mode',
  },
  explainFailure: failure => `Save failed: ${reasonOf(failure, 'Unknown error')}`,
  preview: { path: '/battle?customize', width: 1080, height: 640 },
  previewConfig: draft => draft.look,
  previewSize: draft => ({ height: draft.look.overlayHeight }),
  read: settings => form.normalize(draftOf(settings.battleOverlay, settings.battle)),

  write({ look, rules, commentary }, _stored, unedited) {
    const isChosen = JSON.stringify(commentary) !== JSON.stringify(unedited.commentary)
    return {
      battleOverlay: look,
      battle: {
        ...rules,
        joinDuration: Math.round(rules.joinDuration),
        cooldown: Number(rules.cooldown),
        ...(isChosen && { chatCommentary: { ...commentary, rateLimitMs: Number(commentary.rateLimitMs) } }),
      },
    }
  },
})
