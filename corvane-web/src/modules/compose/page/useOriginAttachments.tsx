import { CloseIcon, IconButton } from 'corvane-component';
import {
  getComposeAttachmentsOfMail,
  isExternalAttachment,
  isInternalAttachment,
  type MailDetail,
} from 'corvane-core-sdk';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { Trans } from 'react-i18next';
import { styled } from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { ComposeAttachmentEntryHandle } from '../attachments/ComposeAttachmentEntry.tsx';
import { getPageMemory } from '../composer/pageMemory.ts';
import { useRepliedMail } from '../composer/useComposerValue.ts';
import type { Composer } from '../tabs/composeWindows.ts';

/** On one line, it leaves the recipients in view that the user is still entering. */
const Hint = styled.div<{ $isCompact: boolean }>`
  display: flex;
  align-items: flex-start;
  gap: 8px;
  max-width: ${({ $isCompact }) => ($isCompact ? 320 : 640)}px;
`;

const CloseButton = styled(IconButton)`
  color: ${({ theme }) => theme.buttonColorDangerDisabledText};
`;

const InlineAction = styled(CorVaneButton)`
  &&& {
    height: auto;
    padding: 0;
  }
`;

/** The replied mail's attachments that the reply doesn't carry. */
function getOriginAttachments(composer: Composer, mail: MailDetail | undefined) {
  const isConfidential =
    mail?.confidentialityForSave?.confidentialMode ||
    mail?.clientExtraInfo?.['x-tervix-confidentiality-mail'] === '1';
  if (!mail || isConfidential) return [];
  const carried = new Set(
    composer.value.attachments.map((each) => `${each.size}/${each.filename}`),
  );
  return getComposeAttachmentsOfMail(mail).filter(
    ({ size, filename }) => !carried.has(`${size}/${filename}`),
  );
}

/**
 * Returns the action that adds the replied mail's attachments, while there are any. Points it out
 * once, when a recipient is added who has not seen them.
 */
export function useOriginAttachments({
  composer,
  entryRef,
  hasNewRecipients,
  isCompact,
}: {
  composer: Composer;
  entryRef: RefObject<ComposeAttachmentEntryHandle | null>;
  hasNewRecipients: boolean;
  isCompact: boolean;
}): (() => void) | undefined {
  const { t } = useTranslation();
  const memory = getPageMemory(composer);
  const repliedMail = useRepliedMail(composer);
  const canOffer = getOriginAttachments(composer, repliedMail).length > 0;

  function closeHint() {
    if (isCompact) entryRef.current?.closeCompactModePopover();
    else entryRef.current?.closeAddOriginMailAttachmentsPopover();
  }

  function addOriginAttachments() {
    const attachments = getOriginAttachments(composer, repliedMail);
    composer.appendUploadedAttachments(attachments.filter(isInternalAttachment));
    composer.appendExternalAttachments(attachments.filter(isExternalAttachment));
    closeHint();
  }

  const openHint = useEffectEvent(() => {
    const hint = (
      <Hint $isCompact={isCompact}>
        <span>
          {isCompact ? (
            <Trans
              i18nKey="mail.add.new.recipients.one.click.add.origin.attachments.with.action"
              components={{ action: <InlineAction type="link" onClick={addOriginAttachments} /> }}
            />
          ) : (
            t('mail.add.new.recipients.one.click.add.origin.attachments')
          )}
        </span>
        <CloseButton
          size={20}
          title={t('misctext.close')}
          icon={<CloseIcon size={12} />}
          onClick={closeHint}
        />
      </Hint>
    );
    if (isCompact) entryRef.current?.openCompactModePopover(hint);
    else entryRef.current?.openAddOriginMailAttachmentsPopover(hint);
  });

  useEffect(() => {
    if (!hasNewRecipients || !canOffer || memory.wasOfferedOriginAttachments) return;
    memory.wasOfferedOriginAttachments = true;
    openHint();
  }, [hasNewRecipients, canOffer, memory]);

  return canOffer ? addOriginAttachments : undefined;
}
