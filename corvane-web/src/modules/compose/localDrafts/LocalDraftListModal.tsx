import type { EitherResult } from 'corvane-err-utils';
import { useEffect, useMemo, useReducer } from 'react';
import { CorVaneModal, ErrorResult, RetryNotice, SpinLoading } from '#web/components/index.ts';
import { useAccountManagement, useAllCoreSdks, useApp, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { openLocalDraftInItsTab } from '../tabs/mailMergeTab.ts';
import {
  DraftList,
  DraftRow,
  type DraftSummary,
  Note,
  summarizeEvent,
  summarizeMail,
} from './DraftRow.tsx';
import { LockedDraftList } from './LockedDraftList.tsx';

interface LocalDraft extends DraftSummary {
  /** Whose draft it is, where that isn't clear. */
  account: string | undefined;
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
        ...summarizeMail(draft),
        account,
        open: () => openLocalDraftInItsTab(sdk, draft),
        remove: () => mails.deleteDraft(draft.id),
      })),
      ...events.value.drafts.map((draft) => ({
        ...summarizeEvent(draft),
        account,
        open: () => openLocalEvent?.(draft, accountId),
        remove: () => events.deleteDraft(draft.id),
      })),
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
  const { timeZone: timeZoneId, utcOffsetMinutes } = useTimeZone();
  const { drafts, isLoading, error, reload } = useLocalDrafts();
  const { lockedDrafts, reloadLockedDrafts } = useAccountManagement();

  useEffect(() => {
    if (open) void reloadLockedDrafts();
  }, [open, reloadLockedDrafts]);

  const renderDraft = (draft: LocalDraft) => {
    function openDraft() {
      onClose();
      draft.open();
    }
    const { id, account, remove } = draft;
    const zone = { timeZoneId, utcOffsetMinutes };
    return (
      <DraftRow
        key={id}
        draft={draft}
        account={account}
        zone={zone}
        remove={remove}
        onOpen={openDraft}
      />
    );
  };

  function renderContent() {
    if (drafts.length === 0) {
      if (isLoading) return <SpinLoading />;
      if (error) return <ErrorResult noImage errorCode={error.code} reload={reload} />;
      return lockedDrafts.length === 0 && <Note>{t('compose.local.empty')}</Note>;
    }
    return (
      <>
        {error && <RetryNotice onRetry={reload} />}
        <Note>{t('compose.local.intro')}</Note>
        <DraftList style={{ marginInline: -8 }}>{drafts.map(renderDraft)}</DraftList>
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
      <LockedDraftList hasAccountRows />
    </CorVaneModal>
  );
}
