/*
 * Holds the styles of the small month, written as nested class selectors for the class names that
 * the rendering component puts on its plain elements. A class renamed on one side must be renamed
 * on the other.
 */
import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { styled } from 'styled-components';

/**
 * Order and specificity matter here. `.today` comes after `.selected` with equal specificity, so a
 * selected today gets the primary background and keeps the bold weight. The later `.current-week
 * .range-off` rule is more specific than `.today`, and without its `:not(.today)` it would replace
 * the white text. The dot takes `currentColor`, so it follows whichever of these colors applies.
 */
export const MiniCalendarRoot = styled.div`
  box-sizing: border-box;
  font-size: var(--dt-font-size-s);
  user-select: none;

  .mini-toolbar {
    display: flex;
    align-items: center;
    height: 32px;

    > span {
      flex: 1;
      padding-inline-start: 6px;
      font-size: var(--dt-font-size-m);
      font-weight: 600;
      white-space: nowrap;
    }
  }

  /* Room for six weeks, so that nothing below moves when the month changes. */
  .mini-weeks {
    min-height: calc(6 * 28px);
  }

  .mini-row {
    display: grid;
    grid-template-columns: repeat(7, minmax(0, 1fr));
    place-items: center;
    height: 28px;
    border-radius: 14px;

    &.current-week {
      background: var(--dt-color-background-hover-primary);
    }
  }

  .mini-header {
    color: var(--dt-color-text-tertiary);
  }

  .mini-day {
    ${resetNativeButtonCss}
    ${focusRingCss}
    position: relative;
    width: 26px;
    max-width: 100%;
    height: 26px;
    border-radius: 13px;
    font-variant-numeric: tabular-nums;
    text-align: center;

    &.range-off {
      color: var(--dt-color-text-tertiary);
    }

    &:hover {
      background: var(--dt-color-overlay-hover);
    }

    &.selected {
      background: var(--dt-color-background-checked-default);
      font-weight: 600;
    }

    &.today {
      background: var(--dt-color-primary);
      color: #fff;
    }
  }

  .current-week .range-off:not(.today) {
    color: var(--dt-color-text-secondary);
  }

  .dot.one {
    position: absolute;
    inset: auto 0 1px;
    width: 3px;
    height: 3px;
    margin: auto;
    border-radius: 50%;
    background: currentColor;
    opacity: 0.6;
  }
`;
