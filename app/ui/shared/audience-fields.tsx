import './audience-fields.css'
import { TEAM_MEMBER_MAX_LEVEL, type UserPermissions } from '#contracts/viewer-roles.ts'
import { NumberField } from './controls/number-field.tsx'
import { Checkbox } from './controls/toggles.tsx'

interface AudienceFieldsProps {
  /** What the control of one permission takes. */
  field<Key extends keyof UserPermissions>(
    key: Key,
  ): { value: UserPermissions[Key]; onChange(value: UserPermissions[Key]): void; disabled: boolean }
}

/** Who may use a feature. */
export function AudienceFields({ field }: AudienceFieldsProps) {
  const team = field('teamMembers')
  const top = field('topGifters')
  return (
    <div class="ticks">
      <Checkbox label="All Users" {...field('allUsers')} />
      <Checkbox label="Followers" {...field('followers')} />
      <Checkbox label="Super Fans / Subscribers" {...field('subscribers')} />
      <Checkbox label="Moderators" {...field('moderators')} />
      <div class="tick-line">
        <Checkbox label="Team Members (Fan Club)" {...team} />
        {team.value && (
          <div
            class="tick-detail"
            title="TikTok only sends a member's level on some messages, so a member is skipped until their level arrives."
          >
            <NumberField
              label="Min. level:"
              min={1}
              max={TEAM_MEMBER_MAX_LEVEL}
              {...field('teamMemberMinLevel')}
            />
          </div>
        )}
      </div>
      <div class="tick-line">
        <Checkbox label="Top Gifters" {...top} />
        {top.value && (
          <div class="tick-detail">
            <NumberField label="Top:" min={1} max={25} {...field('topGifterCount')} />
          </div>
        )}
      </div>
    </div>
  )
}
