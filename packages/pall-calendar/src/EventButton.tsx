/*
 * Draws an event as a native button inside a replaceable wrapper, so that keyboard and focus work
 * without further code. The context brings what is the same for many events, such as accessors,
 * getters and handlers, while the other props describe this one piece of the event. An event that
 * spans several rows can thus be drawn several times, with the flags telling which ends are cut.
 */
import type { ReactNode } from 'react';
import { EVENT_CLASS } from './constants.ts';
import type { EventContext, EventHandler } from './types.ts';
import { classNames } from './utils/helpers.ts';

export interface EventInteraction<E> extends EventContext<E> {
  onSelect?: EventHandler<E>;
  onDoubleClick?: EventHandler<E>;
}

export interface EventButtonProps<E> {
  context: EventInteraction<E>;
  event: E;
  type: 'date' | 'time';
  continuesPrior: boolean;
  continuesAfter: boolean;
  /**
   * The size is only handed on to a custom content component; it doesn't size the button.
   */
  height?: number;
  width?: number;
  /** Shown before the event's content. */
  children?: ReactNode;
}

/** One event, as every view renders it. */
export function EventButton<E>(props: EventButtonProps<E>) {
  const { context, event, type, continuesPrior, continuesAfter, children } = props;
  const { accessors, getters, components, selected, onSelect, onDoubleClick } = context;
  const { event: Content, eventWrapper: Wrapper } = components;
  // Compared by identity, so an equal copy of the selected event doesn't count as selected.
  const isSelected = event === selected;
  const title = accessors.title(event);
  const { className, style, description } = getters.eventProp(
    event,
    accessors.start(event),
    accessors.end(event),
    isSelected,
  );
  return (
    <Wrapper
      type={type}
      event={event}
      continuesPrior={continuesPrior}
      continuesAfter={continuesAfter}
    >
      <button
        type="button"
        className={classNames(
          EVENT_CLASS,
          className,
          isSelected && 'vsg-selected',
          continuesPrior && 'vsg-continues-prior',
          continuesAfter && 'vsg-continues-after',
        )}
        style={style}
        aria-description={description}
        title={Content ? undefined : title}
        onClick={(click) => onSelect?.(event, click)}
        onDoubleClick={(click) => onDoubleClick?.(event, click)}
      >
        {children}
        {Content ? (
          <Content event={event} title={title} height={props.height} width={props.width} />
        ) : (
          title
        )}
      </button>
    </Wrapper>
  );
}
