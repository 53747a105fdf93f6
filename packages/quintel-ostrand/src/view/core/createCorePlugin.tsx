/*
 * Supplies the editor's fallback behaviour as one plug-in object: focus, clicks, keys, input,
 * selection, rendering and the first state of the store. Some handlers answer an event or pass it
 * on with `next`, while those for focus, blur, selection and composing end the chain here. Clicks
 * on voids and select-all don't set the selection themselves; they raise `onOstrandSelect`, so
 * that every such change takes the same path through the plug-ins to the shared handler.
 */
import { type ActionTest, operationHooks, type Plugin } from '../../engine/index.ts';
import {
  EdgePoint,
  Inline,
  Selection,
  SelectionTrigger,
  select,
  TextPoint,
} from '../../model/index.ts';
import type { Appearances, SelectionSlice, StyleSlice } from '../caret/appearances.ts';
import { renderCaret } from '../caret/Caret.tsx';
import { clipboardHooks } from '../clipboard/clipboardHooks.ts';
import { CONTROLLER_TO_KEY_DOM } from '../dom/keyRegistry.ts';
import { findNode, toElement } from '../dom/lookups.ts';
import { renderContent } from '../rendering/renderContent.ts';
import { selectAll } from './actions.ts';
import { OstrandSelectEvent } from './OstrandSelectEvent.ts';
import { onKeyDown } from './onKeyDown.ts';
import { onOstrandComposingChange, onOstrandInput } from './onOstrandInput.ts';
import { onOstrandSelect } from './onOstrandSelect.ts';

/**
 * What the editor does with an event, and how it shows a node, when no plug-in decides otherwise. It
 * has to be the last plug-in.
 */
export function createCorePlugin(): Plugin {
  return {
    key: 'core',
    queries: {},
    actions: { selectAll: { action: selectAll.createAction } },
    isActions: { isSelectAll: { isAction: selectAll.isAction } },

    ...operationHooks,

    // Focus and blur hand back the same controller when the flag already matches, so a repeated
    // event sets nothing.
    onOstrandFocus: (controller) =>
      controller.value.isFocused ? controller : controller.setIsFocused(true),
    onOstrandBlur: (controller) =>
      controller.value.isFocused ? controller.setIsFocused(false) : controller,
    onOstrandInput,
    onOstrandSelect,
    onOstrandComposingChange,

    onClick(event, controller, next) {
      const node = findNode(toElement(event.target), controller);
      if (!node) return next();
      const { document } = controller.value;
      const isVoid = Boolean(controller.query('isVoid', node));
      // A click on a void, or on a node inside one, puts the caret at offset 0 of that node's
      // first text, wherever the pointer was. Either way the click then goes on to `next`.
      const text = node.getFirstText();
      if (text && (isVoid || document.hasVoidParent(node.key, controller))) {
        const selection = Selection.at(new TextPoint({ key: text.key, offset: 0 }));
        controller.run('onOstrandSelect', new OstrandSelectEvent({ selection }));
      }
      return next();
    },

    onConstruct(controller, next) {
      const { document, selection } = controller.value;
      const [first] = document.nodes;
      // Only a selection still flagged as default is replaced, so one that came with the value
      // survives. The move goes through `withoutSaving`, because the user did not make it.
      if (selection.data.isDefault && first && controller.query('isEdgeSelectable', first)) {
        const point = new EdgePoint({ key: first.key, edge: 'before' });
        controller.withoutSaving(() => select(controller, Selection.at(point)));
      }
      return next();
    },

    onKeyDown,

    ...clipboardHooks,

    onCleanup(controller, next) {
      CONTROLLER_TO_KEY_DOM.delete(controller);
      return next();
    },

    onAction(action, controller, next) {
      // The test is looked up by its registered name; if there is none, the optional call gives
      // undefined and the action passes on.
      const isSelectAll: ActionTest | undefined = controller.isActionFactory('core:isSelectAll');
      if (!isSelectAll?.(action)) return next();
      const { document, selection } = controller.value;
      const event = new OstrandSelectEvent({
        selection: selection.moveToRangeOfNode(document, controller),
        trigger: SelectionTrigger.SelectAll,
      });
      return controller.run('onOstrandSelect', event);
    },

    renderEditable: renderContent,
    renderContent,
    renderNode({ attributes, node, children }, _controller, next) {
      const Tag = Inline.isInline(node) ? 'span' : 'div';
      // `next` is asked first, and the plain tag is used only when it gives null or undefined.
      // Inline nodes get a span, since a div would break the line.
      return next() ?? <Tag {...attributes}>{children()}</Tag>;
    },
    renderMark: ({ children }) => children(),
    renderCaret,

    initControllerStore(set, get) {
      const selection: SelectionSlice = {
        appearances: new Map(),
        // The order of the spreads matters: the initial slice supplies the updater itself, the
        // stored slice then keeps whatever else has been set, and the new map comes last so that
        // it wins. `setCursor` below works the same way.
        updateAppearances: (appearances: Appearances) =>
          set({ selection: { ...selection, ...get().selection, appearances } }),
      };
      const style: StyleSlice = {
        setCursor: (cursor) => set({ style: { ...style, ...get().style, cursor } }),
      };
      return { selection, style };
    },

    models: [],
  };
}
