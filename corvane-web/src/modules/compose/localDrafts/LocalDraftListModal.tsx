import {
  DeleteLOutlinedIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
  useReactiveValue,
} from 'corvane-component';
import type { LocalDraftItem } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import {
  CorVaneModal,
  DateTimeDisplay,
  ErrorResult,
  RetryNotice,
  SpinLoading,
} from '#web/components/index.ts';
import { useCoreSDK, useShowError, useTimeZone, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { getAllRecipients } from '../composer/sendChecks.ts';
import { openLocalDraftInItsTab } from '../tabs/mailMergeTab.ts';

const Note = styled.p`
  margin: 0 0 12px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const List = styled.ul`
  margin: 0 -8px;
  padding: 0;
  list-style: none;

  li {
    display: flex;
    align-items: center;
    gap: 8px;
    padding-right: 8px;
    border-radius: ${({ theme }) => theme.radiusSecondary};
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }

  li:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const OpenButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: block;
  flex: 1;
  min-width: 0;
  padding: 8px;
  border-radius: inherit;
  text-align: start;

  > * {
    ${textEllipsisCss}
    display: block;
  }

  strong {
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeM};
  }
`;

export function LocalDraftListModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { confirm } = useUserAgent();
  const showError = useShowError();
  const { timeZone, utcOffsetMinutes } = useTimeZone();
  const model = sdk.mailSDK.getLocalDraftListReactiveModel();
  const { drafts, isLoading, error } = useReactiveValue(model).value;

  function openDraft(draft: LocalDraftItem) {
    onClose();
    openLocalDraftInItsTab(sdk, draft);
  }

  async function deleteDraft(id: string) {
    const { isConfirmed } = await confirm({
      title: t('compose.local.delete.title'),
      content: t('compose.local.delete'),
      okText: t('misctext.delete'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const deleted = await model.deleteDraft(id);
    if (deleted.isErr()) showError(deleted.value, 'misctext.operate.fail');
  }

  const renderDraft = (draft: LocalDraftItem) => {
    const { id, savedTime, sendMailData: mail } = draft;
    return (
      <li key={id}>
        <OpenButton type="button" onClick={() => openDraft(draft)}>
          <strong title={mail.subject}>{mail.subject || t('misctext.subject.none')}</strong>
          <span>
            {getAllRecipients(mail)
              .map(({ name, email }) => name || email)
              .join(listSeparator())}
          </span>
        </OpenButton>
        <DateTimeDisplay
          timestamp={savedTime}
          timeZoneId={timeZone}
          utcOffsetMinutes={utcOffsetMinutes}
        />
        <IconButton
          title={t('misctext.delete')}
          icon={<DeleteLOutlinedIcon size={16} />}
          onClick={() => deleteDraft(id)}
        />
      </li>
    );
  };

  function renderContent() {
    const reload = () => void model.loadDrafts();
    if (drafts.length === 0) {
      if (isLoading) return <SpinLoading />;
      if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} />;
      return <Note>{t('compose.local.empty')}</Note>;
    }
    return (
      <>
        {error && <RetryNotice onRetry={reload} />}
        <Note>{t('compose.local.intro')}</Note>
        <List>{drafts.toSorted((a, b) => b.savedTime - a.savedTime).map(renderDraft)}</List>
      </>
    );
  }

  return (
    <CorVaneModal
      open={open}
      hideFooter
      titleOption={{ title: t('compose.local.title'), closable: true }}
      onCancel={onClose}
    >
      {renderContent()}
    </CorVaneModal>
  );
}
