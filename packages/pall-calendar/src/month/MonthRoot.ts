/*
 * Styles the month view as a weekday header over a body whose week rows share the height equally,
 * with the popup laid on top. The zero minimums let columns and rows shrink below their content,
 * so a long event title can't widen a day and a crowded week can't grow taller than the others.
 */
import { styled } from 'styled-components';

/**
 * The relative position makes this element the one that the popup's offsets count from. The
 * popup's height limit of 100% less 16px leaves room for the 8px margin that Popup keeps at the
 * top and bottom.
 */
export const MonthRoot = styled.div`
  --vsg-date-header-height: 28px;
  position: relative;
  display: flex;
  flex: 1;
  flex-direction: column;
  min-height: 0;

  .vsg-month-header {
    display: grid;
    grid-template-columns: repeat(7, minmax(0, 1fr));
    border-bottom: var(--vsg-line);
  }

  .vsg-header {
    padding: 4px 10px 8px;
    color: var(--dt-color-text-tertiary);
  }

  .vsg-month-body {
    display: grid;
    flex: 1;
    grid-auto-rows: minmax(0, 1fr);
    min-height: 0;
  }

  .vsg-month-row {
    overflow: clip;
  }

  .vsg-month-row:not(:last-child) .vsg-day-bg {
    border-bottom: var(--vsg-line);
  }

  .vsg-date-cell {
    display: flex;
    align-items: center;
    min-width: 0;
    padding-inline: 5px;
  }

  .vsg-off-range {
    color: var(--dt-color-text-tertiary);
  }

  .vsg-overlay {
    position: absolute;
    z-index: 3;
    display: flex;
    flex-direction: column;
    width: 272px;
    max-height: min(360px, 100% - 16px);
    border: var(--vsg-line);
    border-radius: var(--dt-radius-primary);
    outline: none;
    background: var(--dt-color-background-elevated);
    box-shadow: var(--dt-box-shadow-m);
  }

  .vsg-overlay-header {
    padding: 12px 14px 8px;
    font-size: var(--dt-font-size-m);
    font-weight: 600;

    &.vsg-now {
      color: var(--dt-color-link-primary);
    }
  }

  .vsg-overlay-lunar {
    margin-inline-start: 8px;
    color: var(--dt-color-text-tertiary);
    font-size: var(--dt-font-size-s);
    font-weight: 400;
  }

  .vsg-overlay-events {
    padding: 2px 6px 10px;
    overflow-y: auto;
  }
`;
