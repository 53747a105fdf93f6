/*
 * Styles the schedule list and its empty state. The list styles its descendants by class name, so
 * these names must match the ones that the schedule components set. Colours and sizes come from
 * CSS variables, except the event colour, which each row sets on itself.
 */
import { resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

/**
 * Shared with the view, which multiplies it by the number of events to estimate a day's height.
 * Fixing the row height here keeps that estimate right.
 */
export const rowHeight = 32;

/**
 * The zero minimum height lets the list shrink inside a flex column and scroll by itself. Days
 * outside the viewport skip rendering through `content-visibility`. The zero minimum width of the
 * events column lets long titles be cut instead of widening the row. The selected background
 * follows the hover one at equal weight, so a selected row keeps it under the pointer.
 */
export const ScheduleList = styled.div`
  flex: 1;
  min-height: 0;
  overflow-y: auto;
  border-top: var(--vsg-line);
  font-size: var(--dt-font-size-m);
  line-height: 20px;

  .schedule-day {
    display: flex;
    padding: 8px 16px;
    border-bottom: var(--vsg-line);
    content-visibility: auto;
  }

  .schedule-date {
    display: flex;
    flex: none;
    flex-direction: column;
    width: 132px;
    padding-block: 4px;
    color: var(--dt-color-text-tertiary);
    font-size: var(--dt-font-size-s);

    strong {
      color: var(--dt-color-text-secondary);
      font-size: var(--dt-font-size-x-l);
      font-weight: 500;
      line-height: 24px;
    }

    &.current strong {
      color: var(--dt-color-text-primary);
      font-weight: 700;
    }

    &.today,
    &.today strong {
      color: var(--dt-color-link-primary);
    }
  }

  .schedule-events {
    flex: 1;
    min-width: 0;
  }

  .schedule-row {
    ${resetNativeButtonCss}
    display: flex;
    align-items: center;
    gap: 8px;
    width: 100%;
    height: ${rowHeight}px;
    padding-inline: 8px;
    border-radius: var(--dt-radius-secondary);

    &::before {
      flex: none;
      width: 4px;
      height: 16px;
      border-radius: 2px;
      background: var(--vsg-event-color);
      content: '';
    }

    &:hover {
      background: var(--dt-color-background-hover-primary);
    }

    &:focus-visible {
      outline: 2px solid var(--dt-color-link-primary);
      outline-offset: -2px;
    }

    &.selected-event {
      background: var(--dt-color-background-checked-default);
    }
  }

  .schedule-time {
    flex: none;
    width: 108px;
    color: var(--dt-color-text-secondary);
    font-variant-numeric: tabular-nums;
  }

  .schedule-conflict {
    flex: none;
    color: var(--dt-color-text-warn);
  }

  .schedule-title {
    ${textEllipsisCss}

    &.unresponse {
      color: var(--dt-color-text-secondary);
      font-style: italic;
    }
  }

  .is-line-through-event .schedule-title {
    color: var(--dt-color-text-secondary);
    text-decoration: line-through;
  }
`;

/**
 * Grows like the list and has the same top line, so the frame stays put when one replaces the
 * other.
 */
export const EmptySchedule = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  gap: 8px;
  border-top: var(--vsg-line);
  color: var(--dt-color-text-secondary);
  font-size: var(--dt-font-size-m);
`;
