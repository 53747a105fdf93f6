/*
 * Works out what the event card shows and which actions it offers, from the event, the user's id,
 * the host's callbacks and the API methods that exist. An action without a handler or without the
 * needed right is left out instead of disabled. Responding and deleting both go through `save`,
 * which records a failure for the card or else applies the result and reloads the viewer. The
 * functions inside the hook read the event with the user's latest response already laid over it.
 */
import { Modal } from 'antd';
import { useState } from 'react';
import { t } from '../i18n/kitI18n.ts';
import type { IconKind } from '../KitIcon.tsx';
import { CalendarShareTypeEnum, EventResponseStatus } from '../model/enums.ts';
import {
  canBeCanceledForEvent,
  isCanceledEvent,
  isNormalEvent,
  isPersonalEvent,
} from '../model/eventStatus.ts';
import { getBtnTextBySelfStatus } from '../model/eventTexts.ts';
import type { EventInstance } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import type { SubMenuEntry } from './headerControls.tsx';

/** The card offers editing and sharing only if the host handles them. */
export interface EventCardActions {
  onEditEvent?(event: EventInstance): void;
  onShareEvent?(event: EventInstance, shareType: CalendarShareTypeEnum): void;
}

export interface DefaultEventCardProps extends EventCardActions {
  eventInstance: EventInstance;
  myOpenId: string;
  onClose(): void;
}

interface HeaderMenuEntry {
  tips: string;
  iconName: IconKind;
  onClick?(): void;
  subMenus?: SubMenuEntry<CalendarShareTypeEnum>[];
}

/**
 * The room needs a booking id as well as a name. With `roomBookingId` '7' and a meeting room
 * called 'Boardroom' the line reads 'Boardroom'; without the id the result is undefined, which
 * spreads into an empty row.
 */
function getMeetingRoomLine(event: EventInstance) {
  const text = event.extension?.roomName || event.meetingRoom?.roomName;
  const isBooked = isNormalEvent(event) && event.extension?.roomBookingId;
  return isBooked && text ? { iconName: 'icon_meetingroom' as const, text } : undefined;
}

/**
 * An event that is over takes no response. The sender can respond too, unless the event is a
 * personal one.
 */
function canRespond(event: EventInstance, myOpenId: string): boolean {
  return (
    isNormalEvent(event) &&
    !isCanceledEvent(event) &&
    event.end > new Date() &&
    !!event.acl.canOperate &&
    (event.senderId !== myOpenId || !isPersonalEvent(event))
  );
}

export function useDefaultEventCardModel({ props }: { props: DefaultEventCardProps }) {
  const { myOpenId, onClose, onEditEvent, onShareEvent } = props;
  const { injectApi, appHooks, calendarHook } = useSharedModels();
  const { events } = injectApi;
  const [modal, modalPlaceholder] = Modal.useModal();
  const [hasFailed, setHasFailed] = useState(false);
  // The card shows a response at once, without waiting for the host's events.
  const [selfStatus, setSelfStatus] = useState<EventResponseStatus>();
  // Until a response is saved, `selfStatus` is undefined and the spread adds nothing. The host's
  // callbacks get this merged copy, not the object from the props.
  const event = { ...props.eventInstance, ...(selfStatus && { selfStatus }) };
  const navModel = calendarHook.viewData.calendarNavCache.get(event.navId);

  // The order matters: an old error is cleared before the request, and a rejection returns before
  // `onSaved`, so a failed response leaves the buttons as they were. On success the card changes
  // first and doesn't wait for the reload.
  async function save(request: Promise<unknown> | undefined, onSaved: () => void) {
    setHasFailed(false);
    try {
      await request;
    } catch (error) {
      console.error('The event could not be changed.', error);
      return setHasFailed(true);
    }
    onSaved();
    await appHooks.viewMethod.reload();
  }

  function getFooterButtons() {
    if (!events.responseEvent || !canRespond(event, myOpenId)) return [];
    const { NotResponded, Tentative, Accepted, Declined } = EventResponseStatus;
    // There is no button for a tentative answer, so its labels are those of an open invitation.
    // `disable` still compares the real status, which leaves both buttons enabled.
    const texts = getBtnTextBySelfStatus(
      event.selfStatus === Tentative ? NotResponded : event.selfStatus,
    );
    const button = (text: string, status: EventResponseStatus) => ({
      text,
      status,
      disable: event.selfStatus === status,
      onClick: () => save(events.responseEvent?.({ event, status }), () => setSelfStatus(status)),
    });
    return [button(texts.acceptText, Accepted), button(texts.refuseText, Declined)];
  }

  // Cancelling and deleting send the same request. Only the words and the icon differ.
  function getDeleteEntry(): HeaderMenuEntry {
    const cancels = canBeCanceledForEvent(event, myOpenId);
    const tips = t(cancels ? 'pw_pall_cancel_schedule' : 'pc_pall_detail_viewer_icon_delete');
    return {
      tips,
      iconName: cancels ? 'icon_info_cancel_line' : 'icon_recycle_line',
      // The dialog comes from `Modal.useModal`, so it appears only if the card renders
      // `modalPlaceholder`.
      onClick: () =>
        modal.confirm({
          centered: true,
          width: 420,
          title: t(cancels ? 'pc_calendar_confirm_cancel' : 'pc_calendar_confirm_delete'),
          okText: tips,
          okButtonProps: { danger: true },
          cancelText: t('pc_calendar_keep_event'),
          // The returned promise keeps the dialog open until the request settles. `save` catches a
          // rejection, so the dialog closes then as well and the message shows on the card.
          onOk: () => save(events.deleteEvent?.({ event }), onClose),
        }),
    };
  }

  const headerMenu: HeaderMenuEntry[] = [];
  if (onEditEvent && event.acl.canOperate && event.senderId === myOpenId) {
    const onClick = () => onEditEvent(event);
    headerMenu.push({ tips: t('pc_pall_detail_viewer_icon_edit'), iconName: 'icon_pen', onClick });
  }
  if (events.deleteEvent && event.canDelete) headerMenu.push(getDeleteEntry());
  if (onShareEvent && navModel?.canShare && !isCanceledEvent(event)) {
    // `type` is the key of the clicked entry, so one handler covers both ways to share.
    const onClick = (_click: unknown, type: CalendarShareTypeEnum) => onShareEvent(event, type);
    headerMenu.push({
      tips: t('pw_calendar_public_item_share_btn'),
      iconName: 'icon_share1',
      subMenus: [
        { text: t('pw_calendar_notice_attendee'), key: CalendarShareTypeEnum.RECEIVER, onClick },
        { text: t('pw_calendar_share_to_chat'), key: CalendarShareTypeEnum.OTHER, onClick },
      ],
    });
  }
  // Added without a condition and last, so the header has at least this button.
  headerMenu.push({
    tips: t('pw_mail_sdk_common_btn_close'),
    iconName: 'icon_wd_close',
    onClick: onClose,
  });

  return {
    viewData: {
      event,
      navModel,
      hasFailed,
      headerMenu,
      modalPlaceholder,
      meetingRoom: getMeetingRoomLine(event),
      footerButtons: getFooterButtons(),
    },
  };
}
