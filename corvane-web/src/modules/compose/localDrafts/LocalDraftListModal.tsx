import {
  DeleteLOutlinedIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import { useEffect, useMemo, useReducer } from 'react';
import { styled } from 'styled-components';
import {
  CorVaneModal,
  DateTimeDisplay,
  ErrorResult,
  RetryNotice,
  SpinLoading,
} from '#web/components/index.ts';
import {
  useAllCoreSdks,
  useApp,
  useShowError,
  useTimeZone,
  useUserAgent,
} from '#web/hooks/index.ts';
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
  /** Whose draft it is, where that isn't clear. */
  account: string | undefined;
  savedTime: number;
  subject: string;
  people: readonly string[];
  open: () => void;
  remove: () => Promise<EitherResult<undefined>>;
}

/** The mails and events of all accounts that are only on this computer, the latest first. */
function useLocalDrafts() {
  const sdks = useAllCoreSdks();
  const [, render] = useReducer((count: number) => count + 1, 0);
  const accounts = useMemo(
    () =>
      sdks.map((sdk) => ({
        sdk,
        mails: sdk.mailSDK.getLocalDraftListReactiveModel(),
        events: sdk.calendarSDK.getLocalEventListRM(),
      })),
    [sdks],
  );
  const models = accounts.flatMap(({ mails, events }) => [mails, events]);
  useEffect(() => {
    const unsubscribes = accounts.flatMap(({ mails, events }) => [
      mails.onUpdate(render),
      events.onUpdate(render),
    ]);
    return () => {
      for (const unsubscribe of unsubscribes) unsubscribe();
    };
  }, [accounts]);

  const { openLocalEvent } = useApp().calendar;
  const drafts = accounts.flatMap(({ sdk, mails, events }): LocalDraft[] => {
    const { accountId } = sdk;
    // Most users have one account, and know whose drafts these are.
    const account = accounts.length > 1 ? accountId : undefined;
    return [
      ...mails.value.drafts.map((draft) => ({
        id: draft.id,
        account,
        savedTime: draft.savedTime,
        subject: draft.sendMailData.subject,
        people: getAllRecipients(draft.sendMailData).map(({ name, email }) => name || email),
        open: () => openLocalDraftInItsTab(sdk, draft),
        remove: () => mails.deleteDraft(draft.id),
      })),
      ...events.value.drafts.map((draft) => {
        const { subject, requiredParticipants, optionalParticipants } = draft.event.eventData;
        const participants = [...requiredParticipants, ...optionalParticipants];
        return {
          id: draft.id,
          account,
          savedTime: draft.savedTime,
          subject,
          people: participants.map(({ displayName, email }) => displayName || email),
          open: () => openLocalEvent?.(draft, accountId),
          remove: () => events.deleteDraft(draft.id),
        };
      }),
    ];
  });
  return {
    drafts: drafts.toSorted((a, b) => b.savedTime - a.savedTime),
    isLoading: models.some(({ value }) => value.isLoading),
    error: models.find(({ value }) => value.error)?.value.error,
    reload() {
      for (const model of models) void model.loadDrafts();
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
    const { id, account, savedTime, subject, people } = draft;
    return (
      <li key={id}>
        <OpenButton type="button" onClick={() => openDraft(draft)}>
          <strong title={subject}>{subject || t('misctext.subject.none')}</strong>
          <span>{people.join(listSeparator())}</span>
          {account && <span>{account}</span>}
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
