/*
 * Finds out whether an operation concerns one occurrence or a whole series, and turns the answer
 * into the id to work on. The hook makes the dialog a function that resolves with the user's
 * choice; the caller must render contextHolder, or the dialog has no place to appear. Callers that
 * need the id use selectTarget, and select gives the bare choice.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import type { CalendarEvent, CalendarEventTarget } from 'corvane-core-sdk';
import { isEventOccurrence } from 'corvane-core-sdk';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { joinSentences } from '#web/utils/strings.ts';
import { RadioStyleSelectModal } from './RadioStyleSelectModal.tsx';

export type RecurrenceOperateType = 'edit' | 'cancel' | 'delete' | 'reply' | 'forward' | 'reminder';

/**
 * A choice without an option means that the user has cancelled.
 */
type ScopeChoice = { option?: 'current' | 'all' };

const getCancelled = (): ScopeChoice => ({});

interface ScopeQuestion {
  operateType: RecurrenceOperateType;
  /** A sentence that follows the question. */
  note?: string;
}

function ScopeModal({
  operateType,
  note,
  onFinish,
}: ScopeQuestion & {
  onFinish: (choice: ScopeChoice) => void;
}) {
  const { t } = useTranslation();
  // Operations without an entry give undefined, which spreads to nothing, so the dialog gets no
  // button texts for them.
  const buttonTexts: Partial<
    Record<RecurrenceOperateType, { okText: string; cancelText?: string }>
  > = {
    // "Cancel" could mean the meeting.
    cancel: { okText: t('calendar.meeting.cancel'), cancelText: t('calendar.confirm.keep') },
    delete: { okText: t('misctext.delete') },
  };
  return (
    <RadioStyleSelectModal
      {...buttonTexts[operateType]}
      isDestructive={operateType === 'cancel' || operateType === 'delete'}
      title={t(`calendar.scope.${operateType}.title`)}
      description={joinSentences(t(`calendar.scope.${operateType}.description`), note)}
      options={[
        { value: 'current', label: t('calendar.scope.current') },
        { value: 'all', label: t('calendar.scope.all') },
      ]}
      onOk={(option) => onFinish({ option })}
      onCancel={() => onFinish(getCancelled())}
    />
  );
}

/** Asks whether an operation concerns one occurrence or the whole series. */
export function useSelectRecurrenceEventOperateOption() {
  const { show: select, ctxHolder } = useComponentToImperativeAPI(ScopeModal, getCancelled);

  /** Asks only for an occurrence. Resolves to undefined when the user cancels. */
  async function selectTarget(
    event: CalendarEvent,
    operateType: RecurrenceOperateType,
    note?: string,
  ): Promise<CalendarEventTarget | undefined> {
    const series = { primaryId: event.primaryId };
    // Nothing to ask here: an event with a recurrence rule is the series itself and goes by its
    // primaryId, a single event by its own id.
    if (!isEventOccurrence(event)) return event.recurrenceRule ? series : { eventId: event.id };
    const { option } = await select({ operateType, note });
    // After a cancel, option is undefined and becomes the result. For an occurrence, "all" gives
    // the primaryId and "current" the occurrence's own id.
    return option && (option === 'all' ? series : { eventId: event.id });
  }

  return { select, selectTarget, contextHolder: ctxHolder };
}
