import type { MailDetail } from 'corvane-core-sdk';
import { warmUpRenderer } from 'mail-html-renderer';
import { Activity, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { createSettingsV2Hook } from '#web/hooks/index.ts';
import { Contributions } from '#web/service/contributions/index.ts';
import { MailBody } from '../body/index.ts';
import { useBodySourceOptions } from '../body/useBodySourceOptions.ts';
import type { MailSubscription } from './detailHooks.ts';
import { SingleMailPane } from './MailDetailV2.tsx';

const email = 'nobody@warm-up.invalid';
const nobody = { email, name: 'Nobody', displayEmail: email, displayName: 'Nobody' };

const blankMail: MailDetail = {
  id: '',
  mailId: '',
  folderId: '',
  read: true,
  tagList: [],
  from: nobody,
  to: [nobody],
  summary: '',
  timestamp: 0,
  clientExtraInfo: {},
  html: true,
  attachList: [],
  externalAttachments: [],
};

const subscription: MailSubscription = {
  data: blankMail,
  error: undefined,
  isLoading: false,
  isCurrentSnapshot: true,
  loadStartedAtMs: 0,
  cacheState: 'miss',
  recallDetail: undefined,
  reload: () => undefined,
  decodeMailByPassword: () => Promise.reject(new Error('The blank mail has no password.')),
};

/** Decide what is above a mail's body, and would push it down if they loaded with the first mail. */
const useLayoutSettings = createSettingsV2Hook(['attachmentPosition', 'enableAIMailSummary']);

/**
 * Renders a blank mail outside the document and without effects. That compiles the pane's code and
 * inserts its styles, which would otherwise make the first mail three times as slow as the next.
 * It stays mounted, since antd removes the styles that no component uses.
 */
export function WarmUpPane() {
  const [container] = useState(() => document.createElement('div'));
  useLayoutSettings();
  const sourceOptions = useBodySourceOptions();
  const warmUp = useEffectEvent(() => warmUpRenderer(sourceOptions));
  useEffect(() => warmUp(), []);

  return createPortal(
    <Activity mode="hidden">
      <SingleMailPane mailId="" subscription={{ ...subscription, data: undefined }} />
      <SingleMailPane mailId="" subscription={subscription} />
      <MailBody body="<p></p>" isHtml />
      <Contributions place="mail.belowBody" props={{ mail: blankMail }} />
    </Activity>,
    container,
  );
}
