import {
  type ComposeEventReactiveModel,
  DefaultMeetingIntervalMS,
  getComposeAttachmentsOfMail,
  transformQuotedHtml,
} from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { isSameEmail, participantToPerson, personToParticipant, uniqueByEmail } from 'corvane-spec';
import { convertPlainTextToHtml } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/index.ts';
import { tryParsePartialContent } from '#web/service/assistant/index.ts';
import { getDefaultEventTimeFromNow } from '../buildDefaultEventTime.ts';

/** What a caller may already know about an event that a mail mentions. */
export type MailEventInfo = Partial<{
  subject: string;
  location: string;
  startTimestamp: number;
  endTimestamp: number;
  allDay: boolean;
}>;

/** Midnight, for a date without a time. */
const toTimestamp = (text: string) =>
  Date.parse(/^\s*\d{4}-\d\d-\d\d\s*$/.test(text) ? `${text.trim()}T00:00` : text);

/** Reads the event that the assistant found in a mail when it arrived. */
export function readExtractedEvent(extraction: unknown): MailEventInfo {
  const found = typeof extraction === 'string' ? tryParsePartialContent(extraction) : undefined;
  if (!found?.isCalendarMail) return {};
  const { subject, location, startTime = '', endTime = '' } = found;
  const texts = { ...(subject && { subject }), ...(location && { location }) };
  const startTimestamp = toTimestamp(startTime);
  if (Number.isNaN(startTimestamp)) return texts;
  const allDay = !startTime.includes(':');
  const end = toTimestamp(endTime);
  const defaultEnd = startTimestamp + (allDay ? 0 : DefaultMeetingIntervalMS);
  return {
    ...texts,
    startTimestamp,
    endTimestamp: end > startTimestamp ? end : defaultEnd,
    allDay,
  };
}

interface MailEventSource {
  mailId: string;
  eventInfo?: MailEventInfo;
}

/** A new event with a mail's subject, text and files, and its correspondents as participants. */
export function createComposeEventRMFromMail(
  sdk: CoreSDK,
  source: MailEventSource,
): ComposeEventReactiveModel {
  return sdk.calendarSDK.getComposeEventRM({
    loadInitialValue: () => loadEventFromMail(sdk, source),
  });
}

async function loadEventFromMail(
  { mailSDK, deps }: CoreSDK,
  { mailId, eventInfo }: MailEventSource,
) {
  const loaded = await mailSDK.getMailDetailAsync({ mailId });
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
    const { startTimestamp, endTimestamp } = getDefaultEventTimeFromNow();
    const body = mail.body ?? '';
    const blocksRemoteContent = mail.folderId === SystemFolderIds.spam;
    return {
      ...{ startTimestamp, endTimestamp, subject: mail.subject },
      body: mail.html
        ? transformQuotedHtml(body, deps.htmlParser, { blocksRemoteContent })
        : convertPlainTextToHtml(body),
      requiredParticipants: listed(false),
      optionalParticipants: listed(true),
      attachments: getComposeAttachmentsOfMail(mail),
      ...readExtractedEvent(mail.clientExtraInfo.aiCalendarEvent),
      ...eventInfo,
    };
  });
}
