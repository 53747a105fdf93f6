import type { TFunction } from 'i18next';
import { useCallback, useState } from 'react';
import { CorVaneButton, CorVaneModal } from '#web/components/index.ts';
import { type UserAgent, useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DocumentationOrigin } from '#web/utils/pageConstants.ts';

export function createQuorvelBanNoticeConfig({
  t,
  openLinkExternal,
  apiPrefix,
}: Pick<UserAgent, 'openLinkExternal'> & { t: TFunction; apiPrefix: string }) {
  const url = `${DocumentationOrigin}/document_detail/438757.html`;
  return {
    prompt: (
      <>
        {t('notice.ban.prompt')}{' '}
        <CorVaneButton type="link" size="small" onClick={() => openLinkExternal({ url })}>
          {t('misctext.view.help.guide')}
        </CorVaneButton>
      </>
    ),
    okText: t('notice.ban.unban'),
    okUrl: `${apiPrefix}internalLinks/showApplyUnbanning`,
    cancelText: t('misctext.ignore'),
  };
}

export function useBanNotice() {
  const { t } = useTranslation();
  const { noticeSDK, accountEndpoint } = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const [isOpen, setIsOpen] = useState(false);

  const checkBanStatusAndShowNoticeIfBanned = useCallback(async () => {
    const status = await noticeSDK.checkBanStatus();
    if (status.isOk() && status.value?.isBanned) setIsOpen(true);
  }, [noticeSDK]);

  const apiPrefix = accountEndpoint.webMailServerApiPrefix;
  const { prompt, okUrl, ...buttons } = createQuorvelBanNoticeConfig({
    t,
    openLinkExternal,
    apiPrefix,
  });
  const ctxHolder = isOpen && (
    <CorVaneModal
      {...buttons}
      open
      size="S"
      titleOption={{ title: t('notice.ban.title') }}
      okButtonProps={{ autoFocus: true }}
      onCancel={() => setIsOpen(false)}
      onOk={() => {
        openLinkExternal({ url: okUrl });
        setIsOpen(false);
      }}
    >
      {prompt}
    </CorVaneModal>
  );
  return { checkBanStatusAndShowNoticeIfBanned, ctxHolder };
}
