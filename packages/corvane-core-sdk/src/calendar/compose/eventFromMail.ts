import type { EitherResult } from 'corvane-err-utils';
import { isSameEmail, participantToPerson, personToParticipant, uniqueByEmail } from 'corvane-spec';
import { convertPlainTextToHtml, dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getComposeAttachmentsOfMail } from '../../mail/compose/attachments/storedAttachments.ts';
import { transformQuotedHtml } from '../../mail/compose/body/transformQuotedHtml.ts';
import { SystemFolderIds } from '../../mail/constants/index.ts';
import { DefaultMeetingIntervalMS } from '../utils/advanceTimeToHalfOrFull.ts';
import { tryParsePartialContent } from './calendarExtraction.ts';
import type { InitialEvent, MailEventInfo, MailEventSource } from './composeEventData.ts';

/** Midnight, for a date without a time. A text without an offset of its own is in the user's zone. */
function toTimestamp(text: string, userZone: SafeTimeZoneInfo): number {
  const written = text.trim();
  const time = Date.parse(/^\d{4}-\d\d-\d\d$/.test(written) ? `${written}T00:00` : written);
  const hasOffset = /:\d\d.*(?:Z|GMT|UTC|[+-]\d\d:?\d\d)$/i.test(written);
  return hasOffset || Number.isNaN(time) ? time : dayjs(time).safeTz(userZone, true).valueOf();
}

/** Reads the event that the assistant found in a mail when it arrived. */
export function readExtractedEvent(extraction: unknown, userZone: SafeTimeZoneInfo): MailEventInfo {
  const found = typeof extraction === 'string' ? tryParsePartialContent(extraction) : undefined;
  if (!found?.isCalendarMail) return {};
  const { subject, location, startTime = '', endTime = '' } = found;
  const texts = { ...(subject && { subject }), ...(location && { location }) };
  const startTimestamp = toTimestamp(startTime, userZone);
  if (Number.isNaN(startTimestamp)) return texts;
  const allDay = !startTime.includes(':');
  const end = toTimestamp(endTime, userZone);
  const defaultEnd = startTimestamp + (allDay ? 0 : DefaultMeetingIntervalMS);
  return {
    ...texts,
    startTimestamp,
    endTimestamp: end > startTimestamp ? end : defaultEnd,
    allDay,
  };
}

/** What the user adds starts above the mail, and not in its first line. */
const ownLine = '<div><br></div>';

/** A mail's subject, text and files, and its correspondents as participants. */
export async function loadEventFromMail(
  deps: SdkDeps,
  { mailId, eventInfo }: MailEventSource,
  userZone: SafeTimeZoneInfo,
): Promise<EitherResult<InitialEvent>> {
  const loaded = await deps.getMailDetailAsync({ mailId });
  const { value: identities } = deps.getSendersInfoRM();
  const own = [
    await deps.getUserSettingField('email'),
    ...identities.alias.map(({ email }) => email),
  ];

  return loaded.applyOnOk((mail) => {
    const { from, to = [], cc = [] } = mail;
    const everyone = uniqueByEmail([from, ...to, ...cc]).filter(
      ({ email }) => !own.some((each) => isSameEmail(each, email)),
    );
    const listed = (isCopied: boolean) =>
      everyone
        .filter((person) => cc.includes(person) === isCopied)
        .map(participantToPerson)
        .map(personToParticipant);
    const body = mail.body ?? '';
    const blocksRemoteContent = mail.folderId === SystemFolderIds.spam;
    return {
      subject: mail.subject,
      body: `${ownLine}${
        mail.html
          ? transformQuotedHtml(body, deps.htmlParser, { blocksRemoteContent })
          : convertPlainTextToHtml(body)
      }`,
      requiredParticipants: listed(false),
      optionalParticipants: listed(true),
      attachments: getComposeAttachmentsOfMail(mail),
      ...readExtractedEvent(mail.clientExtraInfo.aiCalendarEvent, userZone),
      ...eventInfo,
    };
  });
}
