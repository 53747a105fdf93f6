/*
 * Styles the whole calendar from one wrapper, whose nested rules reach the class names of the grid
 * and of the cells inside it. The rules for events and for headers are kept apart and joined in
 * `CoreStyles`. `EventCell` decides on classes such as `vertical` and sets `--vsg-title-lines`,
 * and the rules here act on them. Both sides use the same `LineHeight`, so a change to the line
 * height in only one of them would cut titles at the wrong place. Doubled class names in a
 * selector only raise its specificity.
 */
import { textEllipsisCss } from 'corvane-component';
import { css, styled } from 'styled-components';
import { LineHeight } from './constants.ts';

/**
 * The container query measures `.vsg-month-body`, which works only because that element has a
 * `container-type`; 760 px over seven days is about 108 px each. `--vsg-title-lines` falls back to
 * 1, since `EventCell` leaves it unset for a single line. In narrow columns a maximum height
 * replaces the line clamp, so the text is cut without an ellipsis. The dot is an 8 px box: a 4 px
 * border on each side fills it, while 1.5 px leaves a ring for unanswered or struck-through
 * events.
 */
const eventCss = css`
  .pall-calendar-event-cell {
    display: flex;
    flex: 1;
    align-items: center;
    gap: 4px;
    min-width: 0;
    line-height: ${LineHeight}px;
  }

  .event-title,
  .event-details {
    ${textEllipsisCss}
  }

  .event-title {
    font-weight: 500;
  }

  .event-details,
  .event-start-time {
    color: var(--dt-color-text-secondary);
  }

  .event-details {
    flex: 1 1 0;

    svg {
      margin: -2px 2px 0 0;
    }
  }

  .for-screen-readers {
    position: absolute;
    width: 1px;
    height: 1px;
    overflow: hidden;
    clip-path: inset(50%);
  }

  .event-start-time {
    font-variant-numeric: tabular-nums;
  }

  .vsg-month-body {
    container-type: inline-size;
  }

  /* The time would leave a narrow day two letters of the title. The tooltip still has it. */
  @container (max-width: 760px) {
    .vsg-month-row .is-dot .event-start-time {
      display: none;
    }
  }

  .vsg-time-event {
    /* The texts are cut to their own lines, which is cheaper than to clip each box as well. */
    .vsg-event {
      overflow: visible;
    }

    .pall-calendar-event-cell {
      width: 100%;
      min-height: 0;
    }

    .pall-calendar-event-cell:not(.in-one-line) {
      display: block;

      .event-title:is(.one-line, .multiple-line) {
        display: -webkit-box;
        white-space: normal;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: var(--vsg-title-lines, 1);
      }

      > span {
        display: block;
      }
    }

    .in-one-line {
      flex: none;
      padding-top: 2px;
    }
  }

  /* With three or more events side by side, the title gets all the room, even that of an ellipsis. */
  .week .vsg-time-event.vsg-narrow {
    .vsg-event.vsg-event.vsg-event {
      padding-inline: 2px 0;
    }

    .pall-calendar-event-cell.pall-calendar-event-cell > .event-title.event-title {
      display: block;
      max-height: calc(var(--vsg-title-lines, 1) * ${LineHeight}px);
      font-size: 11px;
      letter-spacing: -0.2px;
      text-overflow: clip;
      white-space: normal;

      /* The padding has room for the descenders, which are the first to be cut off. */
      &.vertical {
        box-sizing: border-box;
        max-width: 100%;
        padding-left: 3px;
        line-height: 10px;
        text-overflow: ellipsis;
        white-space: nowrap;
        writing-mode: vertical-rl;
      }
    }
  }

  .vsg-event.is-dot:not(.vsg-selected) {
    background: none;

    &:hover {
      background: var(--dt-color-overlay-hover);
    }
  }

  .vsg-event.is-dot {
    gap: 6px;
    border-inline-start-color: transparent;
    padding-inline-start: 2px;

    &::before {
      flex: none;
      box-sizing: border-box;
      width: 8px;
      height: 8px;
      border: 4px solid var(--vsg-event-color);
      border-radius: 50%;
      content: '';
    }

    &:is(.unresponse, .is-line-through-event)::before {
      border-width: 1.5px;
    }

    .event-title {
      font-weight: 400;
    }
  }

  .vsg-addons-dnd-drag-row .vsg-event.is-dot.is-dot {
    background: var(--dt-color-background-elevated);
  }

  .vsg-event:is(.unresponse, .is-line-through-event):not(.is-dot) {
    --vsg-event-tint: 4%;
    border-color: var(--vsg-event-color);
    border-style: dashed;
    border-width: 1px;
    padding-inline-start: 6px;
  }

  .vsg-event.is-line-through-event .event-title {
    color: var(--dt-color-text-secondary);
    font-weight: 400;
    text-decoration: line-through;
  }
`;

/**
 * Three backgrounds compete for a day number, and the count of classes settles it: hover has
 * three, the current or selected day four and today five. Today thus keeps its colour even when it
 * is hovered or selected, so the repeated names can't be shortened. The day marks take their
 * backgrounds from the styled-components theme and need a provider above them.
 */
const headerCss = css`
  .day-number {
    display: inline-grid;
    place-items: center;
    min-width: 22px;
    height: 22px;
    border-radius: 16px;
    font-variant-numeric: tabular-nums;
    font-weight: 500;
  }

  .vsg-drilldown:hover .day-number {
    background: var(--dt-color-overlay-hover);
  }

  :is(.vsg-current, .week-header.selected) .day-number.day-number {
    background: var(--dt-color-background-checked-default);
    color: var(--dt-color-text-primary);
  }

  .vsg-now.vsg-now .day-number.day-number.day-number {
    background: var(--dt-color-primary);
    color: #fff;
  }

  .month-date-header,
  .week-header-date {
    display: flex;
    align-items: center;
    gap: 4px;
    white-space: nowrap;
  }

  .lunar,
  .weekday,
  .past-time {
    color: var(--dt-color-text-tertiary);
  }

  .weekday.select-date,
  .vsg-now .weekday {
    color: var(--dt-color-link-primary);
    font-weight: 600;
  }

  .day-mark {
    padding: 1px 6px;
    border-radius: var(--dt-radius-tertiary);
    background: ${({ theme }) => theme.colorOrange3};
    color: var(--dt-color-text-warn);

    &.holiday {
      background: ${({ theme }) => theme.colorNormal3};
      color: var(--dt-color-text-success);
    }
  }

  .week-header {
    display: flex;
    flex-direction: column;
    align-items: center;
    gap: 2px;

    .day-number {
      min-width: 28px;
      height: 28px;
      font-size: var(--dt-font-size-l);
    }
  }

  .day-header {
    display: block;
    padding: 8px 4px;
    font-size: var(--dt-font-size-m);
    font-weight: 500;
    white-space: pre;
  }
`;

/**
 * The bar lies over the cells, so it must let the pointer through, or the cells below would lose
 * the mouse. By default each part starts 1 px early, to cover the seam to the day before. `first`
 * and `last` pull the outer ends in instead and round them.
 */
export const CoreStyles = styled.div`
  height: 100%;
  ${eventCss}
  ${headerCss}

  .selected-bar {
    position: absolute;
    inset-block-start: var(--vsg-date-header-height);
    inset-inline: -1px 0;
    z-index: 1;
    height: 20px;
    padding: 2px 8px;
    color: #fff;
    white-space: nowrap;
    pointer-events: none;

    &.first {
      inset-inline-start: 2px;
      border-start-start-radius: 4px;
      border-end-start-radius: 4px;
    }

    &.last {
      inset-inline-end: 4px;
      border-start-end-radius: 4px;
      border-end-end-radius: 4px;
    }
  }
`;
