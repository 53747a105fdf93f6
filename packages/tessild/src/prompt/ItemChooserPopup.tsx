/*
 * Draws the list of items for the label at the caret, in a portal inside the given container. The
 * editor's value decides whether there is an offer, the chooser's store tells which row is
 * highlighted, and a click hands the item and the raw controller back to the chooser. Effects open
 * the native popover and tie the focused input to the highlighted row, since the rows themselves
 * don't take the focus.
 */
import { Selector, useController } from 'quintel-ostrand/view';
import { type CSSProperties, useEffect, useId, useRef, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { BORDER_RADIUS, BOX_SHADOWS, COLORS } from 'veldra-next';
import { getAnchorName } from './inputLabelActions.ts';
import type { ItemChooser } from './itemChooser.ts';

/**
 * The box is placed by CSS anchor positioning and flips where it lacks room. Browsers give a
 * popover an inset of 0 and automatic margins, so both are set here to let the anchor decide.
 */
const Popup = styled.div`
  position-area: bottom span-right;
  position-try-fallbacks: flip-block, flip-inline;
  inset: auto;
  box-sizing: border-box;
  min-width: 120px;
  max-width: 320px;
  max-height: 240px;
  margin: 4px 0;
  padding: 4px;
  overflow-y: auto;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.LARGE};
  color: ${COLORS.Text_1};
  background: ${COLORS.Background_Float};
  box-shadow: ${BOX_SHADOWS.Shadow_L};
  font-size: 14px;
  line-height: 20px;
  cursor: default;

  [role='option'] {
    padding: 4px 8px;
    border-radius: ${BORDER_RADIUS.MEDIUM};
    overflow-wrap: anywhere;
  }

  [aria-selected='true'] {
    background: ${COLORS.Fill_Hover};
  }

  [data-current='true'] {
    color: ${COLORS.Primary};
  }
`;

/** The items of the label at the caret, below it. The editor keeps the focus. */
export function ItemChooserPopup({
  chooser,
  getContainer,
}: {
  chooser: ItemChooser;
  getContainer: () => HTMLElement;
}) {
  const controller = useController();
  const { highlighted } = useSyncExternalStore(chooser.subscribe, chooser.getState);
  // Reading the value here makes the component follow it.
  const offer = controller.value && chooser.getOffer(controller.raw);
  const { anchorInline } = controller.value;
  const inlineKey = anchorInline?.key;
  // biome-ignore lint/correctness/useExhaustiveDependencies: closed for one label, open for the next.
  useEffect(() => chooser.reset(), [chooser, inlineKey]);

  const listId = useId();
  const popup = useRef<HTMLDivElement>(null);
  const isShown = offer !== undefined;
  const getItemId = (index: number) => `${listId}-${index}`;
  // A manual popover stays hidden until a script shows it. The element is new each time an offer
  // appears, so one call per appearance is enough.
  useEffect(() => {
    if (isShown) popup.current?.showPopover();
  }, [isShown]);
  useEffect(() => {
    const { activeElement } = document;
    // An index below 0 highlights no row, and an active element without the input's attribute
    // isn't the editor's text field; in both cases there is nothing to mark.
    if (!isShown || highlighted < 0 || !activeElement?.hasAttribute(Selector.input)) return;
    const id = `${listId}-${highlighted}`;
    activeElement.setAttribute('aria-activedescendant', id);
    document.getElementById(id)?.scrollIntoView({ block: 'nearest' });
    // Uses the element found above, because the focus may be elsewhere by now. Without the cleanup
    // the input would go on naming a row that is no longer highlighted.
    return () => activeElement.removeAttribute('aria-activedescendant');
  }, [isShown, highlighted, listId]);

  // This return has to stay below the hooks, since React needs the same hooks in the same order in
  // each render.
  if (!offer) return null;
  const { label, items } = offer;
  return createPortal(
    <Popup
      ref={popup}
      popover="manual"
      role="listbox"
      aria-label={String(label.data.placeholder || label.text)}
      style={{ positionAnchor: getAnchorName(label.key) } as CSSProperties}
      onClick={(event) => event.stopPropagation()}
      onMouseDown={(event) => {
        // The default of a press would move the focus out of the editor. Stopping it matters as
        // well, because events in a portal bubble on to the React parents.
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      {items.map((item, index) => (
        // biome-ignore lint/a11y/useFocusableInteractive: the editor keeps the focus.
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keys belong to the editor.
        <div
          key={item}
          id={getItemId(index)}
          role="option"
          aria-selected={index === highlighted}
          data-current={item === label.text}
          onMouseMove={() => index !== highlighted && chooser.highlight(index)}
          onClick={() => chooser.pick(item, controller.raw)}
        >
          {item}
        </div>
      ))}
    </Popup>,
    getContainer(),
  );
}
