/*
 * Styles the whole time grid from its root, reaching the parts through their `vsg-` class names.
 * The height of a slot group enters as a CSS variable from the same constant that the slot metrics
 * calculate with, so the gutter labels, the lines in the columns and the events placed in pixels
 * agree. `--vsg-days`, `--vsg-line` and `--vsg-line-color` are read but not set in these rules, so
 * the root or an element around it has to supply them.
 */
import { styled } from 'styled-components';
import { SLOT_GROUP_HEIGHT } from '../constants.ts';

/**
 * `min-height: 0` lets the root and the content shrink below their contents; without it the grid
 * would grow instead of scrolling. The header's minimum width is the day count times the column
 * minimum, for example 7 × 64 = 448px, so both follow one variable. Size containment makes an
 * event ignore its contents, so its box needs an explicit height and width. `isolation` keeps the
 * `z-index` of raised events inside their container; otherwise they would rise above the `::after`
 * layer that covers the column during a gesture.
 */
export const TimeGridRoot = styled.div`
  --vsg-slot-group-height: ${SLOT_GROUP_HEIGHT}px;
  --vsg-min-column-width: 64px;
  display: flex;
  flex: 1;
  flex-direction: column;
  min-height: 0;

  .vsg-time-header {
    display: flex;
    border-bottom: 1px solid var(--dt-color-border-primary);
  }

  .vsg-time-header-gutter {
    display: flex;
    flex: none;
    flex-direction: column;
    align-items: center;
    justify-content: flex-end;
    color: var(--dt-color-text-tertiary);
  }

  .vsg-time-header-scroller {
    display: flex;
    flex: 1;
    overflow: hidden;
  }

  .vsg-time-header-content {
    flex: 1 0 0;
    min-width: calc(var(--vsg-days) * var(--vsg-min-column-width));
  }

  .vsg-time-header-days {
    display: grid;
    grid-template-columns: repeat(var(--vsg-days), minmax(0, 1fr));
  }

  .vsg-header {
    padding: 2px 4px 4px;
  }

  .vsg-allday-scroller {
    max-height: 30vh;
    overflow-y: auto;
    scrollbar-width: none;
  }

  .vsg-allday-cell {
    .vsg-day-bg:first-child {
      border-inline-start: var(--vsg-line);
    }

    /* Room to start a selection below the events. */
    .vsg-row-content {
      box-sizing: content-box;
      padding-bottom: 6px;
    }
  }

  .vsg-time-content {
    display: flex;
    flex: 1;
    align-items: flex-start;
    min-height: 0;
    overflow: auto;
    overflow-anchor: none;
  }

  .vsg-time-gutter {
    position: sticky;
    inset-inline-start: 0;
    z-index: 1;
    flex: none;
    min-width: 56px;
    background: var(--dt-color-background-container);
  }

  .vsg-time-label {
    height: var(--vsg-slot-group-height);
    padding-inline: 8px;
    color: var(--dt-color-text-tertiary);
    font-variant-numeric: tabular-nums;
    text-align: end;
    translate: 0 -8px;
  }

  .vsg-day-column {
    position: relative;
    flex: 1 0 0;
    min-width: var(--vsg-min-column-width);
    border-inline-start: var(--vsg-line);
    background-image: linear-gradient(to top, var(--vsg-line-color) 1px, transparent 1px);
    background-size: 100% var(--vsg-slot-group-height);
  }

  /* The strip at the end of a column stays free, to select a time that is already taken. */
  .vsg-events-container {
    position: absolute;
    inset-block: 0;
    inset-inline: 1px 8px;
    isolation: isolate;
    contain: size layout;
  }

  .vsg-time-event {
    position: absolute;
    padding-block-end: 2px;
    padding-inline-end: 1px;
    contain: size layout;

    &.vsg-raised,
    &:focus-within {
      z-index: 1;
    }

    .vsg-event {
      flex-direction: column;
      padding-top: 2px;
    }

    /* Sets the event off from the one that it lies on. */
    &.vsg-indented .vsg-event {
      box-shadow: 0 0 0 1px var(--dt-color-background-container);
    }

    .vsg-continues-prior {
      border-top-left-radius: 0;
      border-top-right-radius: 0;
    }

    .vsg-continues-after {
      border-bottom-left-radius: 0;
      border-bottom-right-radius: 0;
    }
  }

  .vsg-event-label {
    flex: none;
    font-variant-numeric: tabular-nums;
    white-space: nowrap;
  }

  .vsg-slot-selection {
    position: absolute;
    inset-inline: 1px;
    padding: 4px 8px;
    overflow: clip;
    border-radius: var(--dt-radius-tertiary);
    background-color: var(--dt-color-primary);
    color: #fff;
    font-variant-numeric: tabular-nums;
    font-weight: 500;
    pointer-events: none;
    will-change: transform;

    /* Stays in sight when a long selection has scrolled its start away. */
    > span {
      position: sticky;
      top: 4px;
    }
  }

  /* Covers the events during a gesture, which spares each move their hit test and hover repaint. */
  .vsg-time-content:has(.vsg-slot-selection, .vsg-addons-dnd-drag-preview) .vsg-day-column::after {
    position: absolute;
    inset: 0;
    content: '';
  }

  .vsg-current-time-indicator {
    position: absolute;
    inset-inline: 0;
    height: 2px;
    background: ${({ theme }) => theme.colorError};
    translate: 0 -1px;
    pointer-events: none;

    &::before {
      position: absolute;
      inset-block-start: -3px;
      inset-inline-start: -1px;
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: inherit;
      content: '';
    }
  }
`;
