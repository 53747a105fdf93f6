import {
  DeleteLOutlinedIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
  useReactiveValue,
} from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { styled } from 'styled-components';
import {
  CorVaneModal,
  DateTimeDisplay,
  ErrorResult,
  RetryNotice,
  SpinLoading,
} from '#web/components/index.ts';
import { useApp, useCoreSDK, useShowError, useTimeZone, useUserAgent } from '#web/hooks/index.ts';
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

interface LocalDraft {
  id: string;
  savedTime: number;
  subject: string;
  people: readonly string[];
  open: () => void;
  remove: () => Promise<EitherResult<undefined>>;
}

/** The mails and events that are only on this computer, the latest first. */
function useLocalDrafts() {
  const sdk = useCoreSDK();
  const { openLocalEvent } = useApp().calendar;
  const mailModel = sdk.mailSDK.getLocalDraftListReactiveModel();
  const eventModel = sdk.calendarSDK.getLocalEventListRM();
  const mails = useReactiveValue(mailModel).value;
  const events = useReactiveValue(eventModel).value;

  const drafts: LocalDraft[] = [
    ...mails.drafts.map((draft) => ({
      id: draft.id,
      savedTime: draft.savedTime,
      subject: draft.sendMailData.subject,
      people: getAllRecipients(draft.sendMailData).map(({ name, email }) => name || email),
      open: () => openLocalDraftInItsTab(sdk, draft),
      remove: () => mailModel.deleteDraft(draft.id),
    })),
    ...events.drafts.map((draft) => {
      const { subject, requiredParticipants, optionalParticipants } = draft.event.eventData;
      const participants = [...requiredParticipants, ...optionalParticipants];
      return {
        id: draft.id,
        savedTime: draft.savedTime,
        subject,
        people: participants.map(({ displayName, email }) => displayName || email),
        open: () => openLocalEvent?.(draft),
        remove: () => eventModel.deleteDraft(draft.id),
      };
    }),
  ];
  return {
    drafts: drafts.toSorted((a, b) => b.savedTime - a.savedTime),
    isLoading: mails.isLoading || events.isLoading,
    error: mails.error ?? events.error,
    reload() {
      void mailModel.loadDrafts();
      void eventModel.loadDrafts();
    },
  };
}

export function LocalDraftListModal({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const showError = useShowError();
  const { timeZone, utcOffsetMinutes } = useTimeZone();
  const { drafts, isLoading, error, reload } = useLocalDrafts();

  function openDraft(draft: LocalDraft) {
    onClose();
    draft.open();
  }

  async function deleteDraft({ remove }: LocalDraft) {
    const { isConfirmed } = await confirm({
      title: t('compose.local.delete.title'),
      content: t('compose.local.delete'),
      okText: t('misctext.delete'),
      isDestructive: true,
    });
    if (!isConfirmed) return;
    const deleted = await remove();
    if (deleted.isErr()) showError(deleted.value, 'misctext.operate.fail');
  }

  const renderDraft = (draft: LocalDraft) => {
    const { id, savedTime, subject, people } = draft;
    return (
      <li key={id}>
        <OpenButton type="button" onClick={() => openDraft(draft)}>
          <strong title={subject}>{subject || t('misctext.subject.none')}</strong>
          <span>{people.join(listSeparator())}</span>
        </OpenButton>
        <DateTimeDisplay
          timestamp={savedTime}
          timeZoneId={timeZone}
          utcOffsetMinutes={utcOffsetMinutes}
        />
        <IconButton
          title={t('misctext.delete')}
          icon={<DeleteLOutlinedIcon size={16} />}
          onClick={() => deleteDraft(draft)}
        />
      </li>
    );
  };

  function renderContent() {
    if (drafts.length === 0) {
      if (isLoading) return <SpinLoading />;
      if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} />;
      return <Note>{t('compose.local.empty')}</Note>;
    }
    return (
      <>
        {error && <RetryNotice onRetry={reload} />}
        <Note>{t('compose.local.intro')}</Note>
        <List>{drafts.map(renderDraft)}</List>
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
