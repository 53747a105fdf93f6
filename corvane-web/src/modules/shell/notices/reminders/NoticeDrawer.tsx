import { CorVaneButton, textEllipsisCss } from 'corvane-component';
import type { CalendarNotifyEvent } from 'corvane-request-routes';
import { resolveSafeTimeZoneByCorvaneTimeZone } from 'corvane-utils';
import { type FocusEvent, useEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { useApp, useCoreSDK, useShowError, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCalendarReminderDelay } from '#web/modules/calendar/index.ts';
import { getEventTimeDescription } from '#web/modules/invitation/index.ts';
import { convertDiffTimeToSpecText } from '#web/utils/convertDiffTimeToSpecText.ts';
import { SideDrawer } from '../SideDrawer.tsx';

const Card = styled.article`
  margin-bottom: 12px;
  padding: 12px 16px;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: ${({ theme }) => theme.radiusPrimary};

  > strong,
  > p {
    ${textEllipsisCss}
    display: block;
    margin: 0 0 4px;
  }

  > strong {
    font-weight: 600;
  }

  > p,
  span[data-phrase] {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: 13px;
  }
`;

const Actions = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 8px;
  align-items: center;
  margin-top: 8px;

  > span {
    flex: 1 0 100%;
  }
`;

const Empty = styled.p`
  margin: 64px 0;
  color: ${({ theme }) => theme.colorTextSecondary};
  text-align: center;
`;

const dayMs = 24 * 3_600_000;

function useClearReminders() {
  const { noticeSDK } = useCoreSDK();
  const showError = useShowError();
  return async (items: readonly CalendarNotifyEvent[]) => {
    const result = await noticeSDK.clearCalendarNotify({ eventIds: items.map(({ id }) => id) });
    if (result.isErr()) showError(result.value, 'notification.dismiss.failed');
  };
}

/** Snoozing or dismissing a reminder removes its card, and the focus moves on to the next one. */
function useFocusNextCard(notifyItems: readonly CalendarNotifyEvent[]) {
  const list = useRef<HTMLDivElement>(null);
  const focusedIndex = useRef<number>(undefined);
  const findCards = () => [...(list.current?.querySelectorAll('article') ?? [])];

  // biome-ignore lint/correctness/useExhaustiveDependencies: the cards change with their items.
  useEffect(() => {
    const index = focusedIndex.current;
    if (index === undefined || document.activeElement !== document.body) return;
    const cards = findCards();
    (cards[index] ?? cards.at(-1))?.querySelector('button')?.focus();
  }, [notifyItems]);

  function onFocus({ target }: FocusEvent) {
    focusedIndex.current = findCards().findIndex((card) => card.contains(target));
  }
  return { ref: list, onFocus };
}

export function NoticeDrawer({
  open,
  notifyItems,
  onHide,
}: {
  open: boolean;
  notifyItems: readonly CalendarNotifyEvent[];
  onHide: () => void;
}) {
  const { t } = useTranslation();
  const clear = useClearReminders();
  const listProps = useFocusNextCard(notifyItems);
  const count = notifyItems.length;
  const footer = count > 0 && (
    <CorVaneButton block onClick={() => clear(notifyItems)}>
      {t('notification.label.notify.ignore.count', { count })}
    </CorVaneButton>
  );
  return (
    <SideDrawer open={open} title={t('misctext.notice')} footer={footer} onClose={onHide}>
      {count === 0 && <Empty>{t('notification.label.empty')}</Empty>}
      <div {...listProps}>
        {notifyItems.map((item) => (
          <NotifyCard key={item.id} notifyItem={item} onOpened={onHide} />
        ))}
      </div>
    </SideDrawer>
  );
}

function NotifyCard({
  notifyItem,
  onOpened,
}: {
  notifyItem: CalendarNotifyEvent;
  onOpened: () => void;
}) {
  const { t } = useTranslation();
  const userTimeZone = useTimeZone();
  const clear = useClearReminders();
  const snooze = useCalendarReminderDelay();
  const { showEventDetail } = useApp().calendar;
  const { id, start, end, allDay: isAllDay = false, timeZone, location } = notifyItem;
  const eventTimeZone = timeZone ? resolveSafeTimeZoneByCorvaneTimeZone(timeZone) : userTimeZone;
  const subject = notifyItem.subject || t('misctext.subject.none');
  const untilStart = start - Date.now();
  // Nobody counts the hours of a day that an event fills.
  const isFirstDay = isAllDay && untilStart <= 0 && untilStart > -dayMs;
  return (
    <Card aria-label={subject}>
      <strong title={subject}>{subject}</strong>
      <p>{getEventTimeDescription({ start, end, isAllDay, userTimeZone, eventTimeZone }, t)}</p>
      {location && <p title={location}>{location}</p>}
      <Actions>
        {!isFirstDay && <span data-phrase>{convertDiffTimeToSpecText(untilStart)}</span>}
        {showEventDetail && (
          <CorVaneButton
            size="small"
            onClick={() => {
              showEventDetail(id);
              onOpened();
            }}
          >
            {t('notification.label.open')}
          </CorVaneButton>
        )}
        <CorVaneButton size="small" onClick={() => snooze({ eventId: id })}>
          {t('notification.label.snooze')}
        </CorVaneButton>
        <CorVaneButton size="small" onClick={() => clear([notifyItem])}>
          {t('notification.label.dismiss')}
        </CorVaneButton>
      </Actions>
    </Card>
  );
}
