import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { EventButton, type EventInteraction } from '../EventButton.tsx';
import { combine, listen } from '../selection/listeners.ts';
import { clamp, classNames, uniqueId } from '../utils/helpers.ts';

const margin = 8;

/** The box that the popup opens below, relative to the month view. */
export interface PopupPosition {
  top: number;
  left: number;
  width: number;
}

interface PopupProps<E> extends EventInteraction<E> {
  events: readonly E[];
  slotStart: Date;
  slotEnd: Date;
  isToday: boolean;
  lunar: string;
  position: PopupPosition;
  /** The button that has opened the popup. Its next click closes it. */
  opener: Element;
  onClose(): void;
}

/** Lists all events of one day of the month view. */
export function Popup<E>(props: PopupProps<E>) {
  const { events, slotStart, slotEnd, position, opener, accessors, localizer, onClose } = props;
  const root = useRef<HTMLDivElement>(null);
  const [titleId] = useState(() => uniqueId('vsg-overlay-'));

  useLayoutEffect(() => {
    const popup = root.current;
    const view = popup?.offsetParent;
    if (!popup || !view) return;
    const centred = position.left + (position.width - popup.offsetWidth) / 2;
    popup.style.left = `${clamp(centred, margin, view.clientWidth - popup.offsetWidth - margin)}px`;
    popup.style.top = `${clamp(position.top, margin, view.clientHeight - popup.offsetHeight - margin)}px`;
  });

  const close = useEffectEvent(onClose);
  useEffect(() => {
    const popup = root.current;
    const { activeElement, body } = document;
    const isHere = activeElement === body || popup?.offsetParent?.contains(activeElement);
    // Whoever writes beside the calendar types on there, and closes the list from there.
    if (isHere) popup?.focus({ preventScroll: true });
    // The dialog that this one may lie in. A press in any other, such as an event's card, keeps it open.
    const outerDialog = popup?.parentElement?.closest('[role="dialog"]') ?? null;
    return combine(
      listen('mousedown', ({ target }) => {
        if (!(target instanceof Element) || opener.contains(target)) return;
        if (target.closest('[role="dialog"]') === outerDialog) close();
      }),
      // After the card of an event, which listens to the document and closes first.
      listen(
        'keydown',
        ({ key, target, defaultPrevented }) => {
          if (key === 'Escape' && !defaultPrevented && target === activeElement) close();
        },
        window,
      ),
    ).remove;
  }, [opener]);

  return (
    <div
      ref={root}
      role="dialog"
      aria-labelledby={titleId}
      tabIndex={-1}
      className="vsg-overlay"
      onKeyDown={(key) => key.key === 'Escape' && onClose()}
    >
      <div id={titleId} className={classNames('vsg-overlay-header', props.isToday && 'vsg-now')}>
        {localizer.format(slotStart, 'dayHeaderFormat')}
        {props.lunar && <span className="vsg-overlay-lunar">{props.lunar}</span>}
      </div>
      <div className="vsg-overlay-events">
        {events.map((event, index) => (
          <div key={accessors.id(event) ?? index} className="vsg-row-segment">
            <EventButton
              type="date"
              context={props}
              event={event}
              continuesPrior={accessors.start(event) < slotStart}
              continuesAfter={accessors.end(event) > slotEnd}
            />
          </div>
        ))}
      </div>
    </div>
  );
}
