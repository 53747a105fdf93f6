/*
 * Turns the permissions of a loaded event into toolbar commands and runs them. A click passes a
 * lock, then a confirmation for cancelling or deleting, then the choice of a target within a
 * series, and only then the action itself; each step can end the run. Writing to the participants
 * takes a shorter way and just opens a composer. The caller has to render `ctxHolder`, which
 * belongs to the question about the scope.
 */
import { CloseIcon, DeleteIcon, DisableIcon, EditIcon, ForwardIcon } from 'corvane-component';
import { type CalendarEventTarget, isEventOccurrence } from 'corvane-core-sdk';
import { CalendarEventMethod, CalendarReplyEventActionType } from 'corvane-interface';
import type { TFunction } from 'i18next';
import { useRef } from 'react';
import type { IconButtonGroupItem } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getReplyToEventParticipantsLabels,
  openEventMailComposeTab,
} from '#web/modules/compose/index.ts';
import {
  getDisplayEventSubject,
  type LoadedEvent,
  useSelectRecurrenceEventOperateOption,
} from '#web/modules/invitation/index.ts';
import { joinSentences } from '#web/utils/strings.ts';
import type { RunAction } from '../actions/calendarAction.ts';
import {
  useCancelEventAction,
  useDeleteEventAction,
  useEditEventAction,
  useForwardEventAction,
} from '../actions/eventActions.ts';

export const getCloseCommand = (onClose: (() => void) | undefined, t: TFunction) =>
  onClose && { title: t('misctext.close'), icon: <CloseIcon size={16} />, onClick: onClose };

/**
 * The toolbar commands of an event; one that isn't allowed is undefined. `onDone` is called once a
 * command has succeeded.
 */
export function useEventCommands(event: LoadedEvent, onDone?: () => void) {
  const { detail, canEdit, canCancel, canDelete, canForward, canViewReplyStatus } = event;
  const { sequence } = detail;
  const { t } = useTranslation();
  const { accountId, calendarSDK } = useCoreSDK();
  const { confirm } = useUserAgent();
  const useEnglishPrefix = useUserSetting('subjectPrefixEnglish');
  const scope = useSelectRecurrenceEventOperateOption();
  // A ref changes at once, while state would wait for the next render and let a quick second click
  // through. The commands made by `bind` share it, so a running deletion also blocks editing.
  const isRunning = useRef(false);
  const isMeeting = detail.method !== CalendarEventMethod.Publish;
  const edit = useEditEventAction({ canEdit });
  const cancel = useCancelEventAction({ canCancel });
  const remove = useDeleteEventAction({ isMeeting, canDelete });
  const forward = useForwardEventAction({ canForward });

  // Used in the confirmation and in the question about the scope alike. Parts that don't apply are
  // passed as a falsy value: deleting a recurring event that the user has declined gives only the
  // sentence about the past.
  function getNote(kind: string) {
    if (kind !== 'cancel' && kind !== 'delete') return undefined;
    // Deleting an invitation looks like declining it.
    const isDeclined = detail.replyStatus === CalendarReplyEventActionType.Declined;
    const isExpected = canViewReplyStatus && !isDeclined;
    return joinSentences(
      detail.isRecurrenceEvent && t('calendar.confirm.past'),
      kind === 'delete' && isExpected && t('calendar.confirm.delete.invitation'),
    );
  }

  // Resolves to true if the removal may go on. A single event and a whole series are asked about
  // here, in different words.
  async function confirmRemoval(kind: 'cancel' | 'delete') {
    // For an occurrence, the question about the scope is the confirmation.
    if (isEventOccurrence(detail)) return true;
    const { isConfirmed } = await confirm({
      title: t(`calendar.confirm.${kind}.title`, { subject: getDisplayEventSubject(detail, t) }),
      content: joinSentences(
        t(`calendar.confirm.${kind}.${detail.recurrenceRule ? 'series' : 'single'}`),
        getNote(kind),
      ),
      okText: kind === 'cancel' ? cancel.title : remove.title,
      cancelText: t('calendar.confirm.keep'),
      isDestructive: true,
    });
    return isConfirmed;
  }

  // Without an action there is no command: the result is undefined, which callers filter out or
  // replace.
  function bind(
    kind: 'edit' | 'cancel' | 'delete' | 'forward',
    { title, action }: { title: string; action?: RunAction<CalendarEventTarget> },
    icon: IconButtonGroupItem['icon'],
  ): IconButtonGroupItem | undefined {
    async function run() {
      if ((kind === 'cancel' || kind === 'delete') && !(await confirmRemoval(kind))) return;
      // Comes after the confirmation. Without a target, as when the question is dismissed, the run
      // ends quietly and `onDone` isn't called.
      const target = await scope.selectTarget(detail, kind, getNote(kind));
      if (target && (await action?.(target))?.isSuccess) onDone?.();
    }
    async function onClick() {
      // On a slow connection, the card stays for a while after the event has been deleted.
      if (isRunning.current) return;
      isRunning.current = true;
      // `finally` releases the lock after a refusal or an exception too; otherwise the commands
      // would stay dead until the next mount.
      await run().finally(() => {
        isRunning.current = false;
      });
    }
    return action && { title, icon, onClick };
  }

  const runForward = forward.action;
  // Forwarding needs one event id: that of the chosen event if the target has one, else that of
  // the series. If forwarding isn't allowed this stays undefined, and `bind` then makes no
  // command.
  const forwardTarget =
    runForward &&
    ((target: CalendarEventTarget) =>
      runForward({ eventId: target.eventId ?? target.primaryId, sequence, useEnglishPrefix }));

  // True writes to all participants as "replyAll", false as "reply". The flag goes both into the
  // tab's purpose and into the request, and the two have to agree.
  function mailParticipants(sendToAllEventParticipants: boolean) {
    const labels = getReplyToEventParticipantsLabels({ t, useEnglishPrefix });
    const request = { eventId: detail.id, sendToAllEventParticipants, labels };
    const purpose = sendToAllEventParticipants ? 'replyAll' : 'reply';
    openEventMailComposeTab({ accountId, eventId: detail.id, sequence, purpose }, () =>
      calendarSDK.createReplyToEventParticipantsRM(request),
    );
    // Called as soon as the tab has been asked for, without waiting for the draft.
    onDone?.();
  }

  // `??` reaches the delete command only if there is no cancel command, so the toolbar never shows
  // both. An event that is no meeting has no `mailParticipants`, and the card then leaves out that
  // link.
  return {
    forward: bind('forward', { ...forward, action: forwardTarget }, <ForwardIcon size={16} />),
    edit: bind('edit', edit, <EditIcon size={16} />),
    // The organizer must tell the attendees, so deleting comes only after cancelling.
    cancelOrDelete:
      bind('cancel', cancel, <DisableIcon size={16} />) ??
      bind('delete', remove, <DeleteIcon size={16} />),
    mailParticipants: isMeeting ? mailParticipants : undefined,
    ctxHolder: scope.contextHolder,
  };
}
