import type { TFunction } from 'i18next';
import type { CoreSDK, EventResponseRequest } from '#web/hooks/index.ts';
import {
  getReplyToEventParticipantsLabels,
  openEventMailComposeTab,
} from '#web/modules/compose/index.ts';
import { ReplyEventSubjectPrefixI18nKey } from '#web/modules/invitation/index.ts';

/** Opens a mail to the organizer that responds to the invitation when it is sent. */
export function openResponseMail(
  { accountId, calendarSDK, globalConfigSDK }: CoreSDK,
  request: EventResponseRequest,
  t: TFunction,
): void {
  const { subjectPrefixEnglish: useEnglishPrefix = false } =
    globalConfigSDK.getUserSettingRM().value.userSetting;
  const prefixKey = ReplyEventSubjectPrefixI18nKey[request.replyActionType];
  const labels = {
    ...getReplyToEventParticipantsLabels({ t, useEnglishPrefix }),
    ...(prefixKey && { replyPrefix: t(`${prefixKey}${useEnglishPrefix ? '.english' : ''}`) }),
  };
  const { eventId, sequence, replyActionType: purpose } = request;
  openEventMailComposeTab({ accountId, eventId, sequence, purpose }, () =>
    calendarSDK.createComposeReplyEventRM({ ...request, labels }),
  );
}
