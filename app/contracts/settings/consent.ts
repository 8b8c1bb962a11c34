import type { ConsentRecord } from '../bridge.ts'

export const consentDefaults: ConsentRecord = {
  acceptedVersion: null,
  accepted18Plus: false,
  acceptedAt: null,
}
