import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

/**
 * The styles that all views share. Cells and events are plain elements with classes, because a
 * crowded week has hundreds of them. Set `--vsg-event-color` on an event to colour it.
 */
export const CalendarRoot = styled.div`
  --vsg-line-color: var(--dt-color-border-fourth);
  --vsg-line: 1px solid var(--vsg-line-color);
  --vsg-event-color: var(--dt-color-primary);
  --vsg-event-tint: ${({ theme }) => (theme.colorScheme === 'dark' ? '28%' : '16%')};
  --vsg-event-row-height: 22px;
  --vsg-date-header-height: 0px;
  display: flex;
  flex-direction: column;
  height: 100%;
  min-height: 0;
  background: var(--dt-color-background-container);
  color: var(--dt-color-text-primary);
  font-size: var(--dt-font-size-s);
  line-height: 16px;
  isolation: isolate;
  user-select: none;

  &.vsg-is-rtl {
    direction: rtl;
  }

  div {
    box-sizing: border-box;
  }

  .vsg-drilldown {
    ${focusRingCss}
    display: block;
    min-width: 0;
    border-radius: var(--dt-radius-secondary);
    color: inherit;
    text-decoration: none;
  }

  .vsg-date-row {
    position: relative;
  }

  .vsg-row-bg,
  .vsg-date-headers,
  .vsg-event-row {
    display: grid;
    grid-template-columns: repeat(var(--vsg-slots), minmax(0, 1fr));
  }

  .vsg-row-bg {
    position: absolute;
    inset: 0;
  }

  .vsg-day-bg {
    position: relative;

    &:not(:first-child) {
      border-inline-start: var(--vsg-line);
    }

    &.vsg-off-range-bg {
      background: var(--dt-color-background-secondary);
    }

    &.vsg-selected-cell {
      background: ${({ theme }) => theme.colorPrimary3};
    }
  }

  .vsg-date-headers {
    position: relative;
    height: var(--vsg-date-header-height);
  }

  .vsg-row-content {
    position: relative;
    min-height: calc(var(--vsg-min-rows) * var(--vsg-event-row-height));
  }

  .vsg-event-row,
  .vsg-row-segment {
    height: var(--vsg-event-row-height);
  }

  .vsg-sample {
    position: absolute;
    visibility: hidden;
  }

  .vsg-row-segment {
    grid-row: 1;
    padding-block: 0 2px;
    padding-inline: 3px 4px;

    .vsg-event {
      align-items: center;
      white-space: nowrap;
    }

    .vsg-continues-prior {
      border-inline-start-color: transparent;
      border-start-start-radius: 0;
      border-end-start-radius: 0;
    }

    .vsg-continues-after {
      border-start-end-radius: 0;
      border-end-end-radius: 0;
    }
  }

  .vsg-event {
    ${resetNativeButtonCss}
    --vsg-tint: var(--vsg-event-tint);
    display: flex;
    width: 100%;
    height: 100%;
    padding-inline: 4px 2px;
    overflow: clip;
    border-inline-start: 3px solid var(--vsg-event-color);
    border-radius: var(--dt-radius-tertiary);
    background: color-mix(
      in srgb,
      var(--vsg-event-color) var(--vsg-tint),
      var(--dt-color-background-container)
    );

    &:hover {
      --vsg-tint: calc(var(--vsg-event-tint) + 8%);
    }

    &.vsg-selected {
      --vsg-tint: calc(var(--vsg-event-tint) + 14%);
      outline: 1px solid var(--vsg-event-color);
      outline-offset: -1px;
    }

    &:focus-visible {
      outline: 2px solid var(--dt-color-link-primary);
      outline-offset: -1px;
    }
  }

  .vsg-show-more {
    ${resetNativeButtonCss}
    ${focusRingCss}
    ${textEllipsisCss}
    display: block;
    width: 100%;
    height: 100%;
    padding-inline: 7px;
    border-radius: var(--dt-radius-tertiary);
    color: var(--dt-color-text-secondary);
    font-weight: 500;

    &:hover {
      background: var(--dt-color-overlay-hover);
    }
  }
`;
