/*
 * Shows the small icons that mark a mail as important, as a calendar message, as flagged or as
 * having an attachment. readMarks derives two of these states from a tag list, and the others come
 * from elsewhere as props. MailListRowStatus looks up a Mark for each state that is set and
 * renders them in a fixed order.
 */
import {
  AttachmentIcon,
  CalendarCancelIcon,
  CalendarIcon,
  CalendarReplyIcon,
  CheckCircleFilledIcon,
  FollowLFilledIcon,
  MarkCheckedIcon,
} from 'corvane-component';
import { SystemFlagIds, SystemTagIds } from 'corvane-core-sdk/constants';
import type { ParseKeys } from 'i18next';
import type { ComponentType } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';

const Icons = styled.span`
  display: flex;
  flex: none;
  gap: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};

  > span {
    display: flex;
    align-items: center;
  }

  [data-tone='warning'] {
    color: ${({ theme }) => theme.colorWarning};
  }

  [data-tone='error'] {
    color: ${({ theme }) => theme.colorError};
  }

  [data-tone='pass'] {
    color: ${({ theme }) => theme.colorTextPass};
  }
`;

type Mark = {
  Icon: ComponentType<{ size?: number }>;
  key: ParseKeys;
  /**
   * Has to be one of the data-tone values that Icons styles; without it, the icon keeps the
   * secondary text colour.
   */
  tone?: string;
  size?: number;
};

/**
 * The fixed size outranks the default chosen while rendering, so calendar icons stay at 12 where
 * the others grow to 14 with isFullWidth.
 */
const calendarMark = (Icon: Mark['Icon'], key: ParseKeys) => ({
  Icon,
  key,
  tone: 'pass',
  size: 12,
});

/**
 * The key type admits undefined so that a missing calendarMethod can be looked up directly. Like
 * an unknown method, it yields no mark.
 */
const calendarMarks = new Map<string | undefined, Mark>([
  ['REQUEST', calendarMark(CalendarIcon, 'mail.status.label.calendar.request')],
  ['REPLY', calendarMark(CalendarReplyIcon, 'mail.status.label.calendar.reply')],
  ['CANCEL', calendarMark(CalendarCancelIcon, 'mail.status.label.calendar.cancel')],
]);
/**
 * `satisfies` checks the entries but keeps their keys, from which the type of RowStatus.flag is
 * taken.
 */
const flagMarks = {
  'follow-up': { Icon: MarkCheckedIcon, key: 'mail.nav.system.followUp', tone: 'error' },
  complete: { Icon: CheckCircleFilledIcon, key: 'mail.nav.system.complete', tone: 'pass' },
} satisfies Record<string, Mark>;
const important: Mark = {
  Icon: FollowLFilledIcon,
  key: 'mail.nav.system.important',
  tone: 'warning',
};
const attachment: Mark = { Icon: AttachmentIcon, key: 'mail.list.row.hasAttachment' };

export interface RowStatus {
  isImportant?: boolean;
  calendarMethod?: string;
  flag?: keyof typeof flagMarks;
  hasAttachment?: boolean;
}

export function readMarks(tagList: readonly string[]): Pick<RowStatus, 'isImportant' | 'flag'> {
  const isImportant = tagList.includes(SystemTagIds.important);
  // A list with both flags counts as 'follow-up', as this check returns first.
  if (tagList.includes(SystemFlagIds.followUp)) return { isImportant, flag: 'follow-up' };
  return { isImportant, flag: tagList.includes(SystemFlagIds.complete) ? 'complete' : undefined };
}

export function MailListRowStatus({
  isImportant,
  calendarMethod,
  flag,
  hasAttachment,
  isFullWidth = false,
}: RowStatus & { isFullWidth?: boolean }) {
  const { t } = useTranslation();
  // States that aren't set become empty arrays, which flatMap removes, so what remains are Marks
  // in this order.
  const marks = [
    isImportant && important,
    calendarMarks.get(calendarMethod),
    flag && flagMarks[flag],
    hasAttachment && attachment,
  ].flatMap<Mark>((mark) => mark || []);
  if (marks.length === 0) return null;
  return (
    <Icons>
      {marks.map(({ Icon, key, tone, size = isFullWidth ? 14 : 12 }) => (
        <span key={key} role="img" aria-label={t(key)} title={t(key)} data-tone={tone}>
          <Icon size={size} />
        </span>
      ))}
    </Icons>
  );
}
