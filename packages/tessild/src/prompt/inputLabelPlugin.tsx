/*
 * Builds the editor plugin that draws input labels as inline boxes and answers keys and mouse
 * presses on them. A key goes first to the item chooser, when there is one, and what the chooser
 * does not take goes on to the label handler. A press on an empty label is turned into a focus
 * action. The popup is rendered after the editor's own output and gets the same chooser object as
 * the key handler, so both work on one state.
 */
import type { EngineController, Hooks, Plugin } from 'quintel-ostrand/engine';
import { Commands } from 'quintel-ostrand/model';
import { findNode, toElement } from 'quintel-ostrand/view';
import { type CSSProperties, Fragment } from 'react';
import { styled } from 'styled-components';
import { BORDER_RADIUS, COLORS } from 'veldra-next';
import { InputLabel } from './InputLabel.ts';
import { ItemChooserPopup } from './ItemChooserPopup.tsx';
import { createFocusAction, getAnchorName } from './inputLabelActions.ts';
import {
  createOnAction,
  createOnKeyDown,
  createOnOstrandPaste,
  labelQueries,
} from './inputLabelHooks.ts';
import { createItemChooser } from './itemChooser.ts';

const defaultPlaceholder = '请输入';

const Label = styled.span`
  display: inline-block;
  box-sizing: border-box;
  min-width: 24px;
  max-width: 100%;
  margin: 1px 3px;
  padding: 0 6px;
  border: 1px solid ${COLORS.Border};
  border-radius: ${BORDER_RADIUS.MEDIUM};
  color: ${COLORS.Primary};
  background: ${COLORS.Primary_Fill};
  line-height: 20px;
  vertical-align: baseline;

  /* Not a text of the page, which the editor would take for its own. */
  &[data-placeholder]::after {
    content: attr(data-placeholder);
    color: ${COLORS.Text_3};
  }
`;

export function createRenderZhiNode({
  onlyTextVisible = false,
}: {
  onlyTextVisible?: boolean;
} = {}): Hooks['renderNode'] {
  return ({ node, attributes, children }, _controller, next) => {
    if (!InputLabel.isInputLabel(node)) return next();
    // The plain variant has no box, placeholder or anchor name, so an empty label shows no hint
    // here.
    if (onlyTextVisible) return <span {...attributes}>{children()}</span>;
    const { placeholder = defaultPlaceholder } = node.data;
    return (
      <Label
        {...attributes}
        data-placeholder={node.text === '' ? String(placeholder) : undefined}
        style={{ anchorName: getAnchorName(node.key) } as CSSProperties}
      >
        {children()}
      </Label>
    );
  };
}

/** A click on a placeholder means the label that shows it. */
function focusEmptyLabel(target: EventTarget, controller: EngineController): boolean {
  const node = findNode(toElement(target), controller);
  if (!InputLabel.isInputLabel(node) || node.text !== '') return false;
  // The focus action starts from a collapsed selection, so a selected range is first reduced to
  // its end.
  if (controller.value.selection.isExpanded) controller.command(Commands.moveToEnd);
  controller.run('onAction', createFocusAction(node));
  return true;
}

/** Labels that the user fills in by typing, or by choosing from their items. */
export function InputLabelBiPlugin({
  getContainer,
  popoverHidden,
}: {
  /** Where the items are shown. */
  getContainer: () => HTMLElement;
  popoverHidden: boolean;
}): Plugin {
  // Decided once per plugin: a later change of popoverHidden needs a new plugin. Without a
  // chooser, keys go straight to the label handler and no popup is rendered.
  const chooser = popoverHidden ? undefined : createItemChooser();
  const onLabelKeyDown = createOnKeyDown();
  return {
    key: 'inputLabel',
    queries: labelQueries,
    renderNode: createRenderZhiNode(),
    onAction: createOnAction(),
    onOstrandPaste: createOnOstrandPaste(),
    onKeyDown(event, controller, next) {
      // The chooser is asked first because Enter and the arrows mean something else to the editor
      // while items are offered. Stopping the event keeps handlers further up from acting on the
      // same key.
      if (chooser?.handleKey(event, controller)) {
        event.preventDefault();
        event.stopPropagation();
        return controller;
      }
      return onLabelKeyDown(event, controller, next);
    },
    onMouseDown(event, controller, next) {
      if (!focusEmptyLabel(event.target, controller)) return next();
      // Otherwise the browser would go on to place the caret itself, which could undo the focus
      // action.
      event.preventDefault();
      return controller;
    },
    renderEditable: (_props, _controller, next) => (
      <Fragment>
        {next()}
        {chooser && <ItemChooserPopup chooser={chooser} getContainer={getContainer} />}
      </Fragment>
    ),
  };
}
