/*
 * Styles the wrapper around a calendar whose events can be dragged: the layers that hold the
 * events, the preview of the running drag and the grips at an event's edges. Grips and previews
 * are positioned absolutely, so they rely on the relative or absolute wrappers styled here.
 */
import { styled } from 'styled-components';

/**
 * The class is doubled in `.vsg-event.vsg-event` to outrank the event's normal styles. LEFT and
 * RIGHT grips use logical insets, so in right-to-left text LEFT is still the start edge.
 */
export const DragRoot = styled.div`
  height: 100%;
  min-height: 0;

  .vsg-addons-dnd-event,
  .vsg-addons-dnd-row-body {
    position: relative;
    height: 100%;
  }

  .vsg-addons-dnd-column {
    position: absolute;
    inset-block: 0;
    inset-inline: -1px 0;
  }

  .vsg-addons-dnd-dragged-event {
    opacity: 0.4;
  }

  /* On a layer of its own, so that moving it doesn't repaint the events below. */
  .vsg-addons-dnd-drag-preview {
    will-change: transform;
  }

  .vsg-addons-dnd-drag-row {
    position: absolute;
    inset-block-start: var(--vsg-date-header-height);
    inset-inline: 0;
  }

  .vsg-addons-dnd-drag-row .vsg-event.vsg-event,
  .vsg-addons-dnd-drag-preview .vsg-event.vsg-event {
    --vsg-tint: calc(var(--vsg-event-tint) + 14%);
    box-shadow: var(--dt-box-shadow-m);
  }

  .vsg-addons-dnd-grip {
    position: absolute;

    &[data-direction='UP'],
    &[data-direction='DOWN'] {
      inset-inline: 0;
      height: 5px;
      cursor: ns-resize;
    }

    &[data-direction='LEFT'],
    &[data-direction='RIGHT'] {
      inset-block: 0;
      width: 6px;
      cursor: ew-resize;
    }

    &[data-direction='UP'] {
      top: 0;
    }

    &[data-direction='DOWN'] {
      bottom: 0;
    }

    &[data-direction='LEFT'] {
      inset-inline-start: 0;
    }

    &[data-direction='RIGHT'] {
      inset-inline-end: 0;
    }
  }
`;
