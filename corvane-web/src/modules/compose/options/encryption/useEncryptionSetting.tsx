/*
 * Builds the encryption checkbox and banner for a composer, which itself holds the state. Both
 * controls go through `setEncrypted`, so turning encryption off asks the same question from either
 * place. The hook keeps one thing of its own: whether something had already been saved or attached
 * when encryption was switched on, which adds a sentence to the banner.
 */
import { CorVaneCheckbox, LockLOutlinedIcon } from 'corvane-component';
import type { ComposeMailData } from 'corvane-core-sdk';
import { useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer } from '../../tabs/composeWindows.ts';
import { ButtonInMoreOptions } from '../ButtonInMoreOptions.tsx';

/** Whether a mail is end-to-end encrypted: its checkbox, and the banner that says what that means. */
export function useEncryptionSetting(
  composer: Composer,
  {
    mailData,
    isMerge,
  }: {
    mailData: Pick<ComposeMailData, 'endToEndEncrypted' | 'confidentialMailConfig' | 'calendar'>;
    isMerge: boolean;
  },
) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const { requestClient } = useCoreSDK();
  const { endToEndEncrypted: isEncrypted = false, confidentialMailConfig, calendar } = mailData;
  const [wasSavedPlain, setWasSavedPlain] = useState(false);
  // The checkbox is offered only if the client can encrypt attachments before their upload. The
  // banner doesn't depend on this, so a mail that is already encrypted still shows its state.
  const isSupported = requestClient.encryptMailAttachmentBeforeUpload !== undefined;

  async function setEncrypted(next: boolean): Promise<void> {
    // Only a mail that was encrypted from the start needs a confirmation. One that was encrypted
    // in this window can be switched back at once.
    if (!next && composer.wasEncryptedAtStart) {
      const { isConfirmed } = await confirm({
        title: t('compose.encryption.remove.title'),
        content: t('compose.encryption.remove.content'),
        okText: t('compose.encryption.remove'),
        isDestructive: true,
      });
      // Nothing has changed up to here, so the checkbox stays ticked and the banner stays.
      if (!isConfirmed) return;
    }
    const { draftInfo, attachments } = composer.value;
    // True for a draft saved before, or for an unsaved one with a file attached; false for an
    // unsaved draft without files. Turning encryption off clears it.
    setWasSavedPlain(next && (draftInfo.lastSavedTime !== undefined || attachments.length > 0));
    composer.setEndToEndEncrypted(next);
  }

  return {
    isEncrypted,
    checkbox: isSupported && !isMerge && (
      <CorVaneCheckbox
        checked={isEncrypted}
        // The service can hide neither a password's text nor an event that it can't read.
        disabled={!isEncrypted && Boolean(confidentialMailConfig || calendar)}
        onChange={({ target }) => void setEncrypted(target.checked)}
      >
        {t('compose.encryption')}
      </CorVaneCheckbox>
    ),
    banner: isEncrypted && (
      <Banner
        role="group"
        aria-label={t('compose.encryption')}
        type="info"
        icon={<LockLOutlinedIcon size={16} />}
        message={
          <>
            <strong>{t('compose.encryption.on')}</strong>
            {` · ${t('compose.encryption.scope')}`}
            {wasSavedPlain && ` ${t('compose.encryption.saved')}`}
          </>
        }
        action={
          <ButtonInMoreOptions onClick={() => void setEncrypted(false)}>
            {t('compose.option.turnOff')}
          </ButtonInMoreOptions>
        }
      />
    ),
  };
}
