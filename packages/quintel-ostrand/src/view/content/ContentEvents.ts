/*
 * Turns page events into hooks run on the controller, while a text area elsewhere in the page
 * holds the keyboard focus. Presses, touches, keys and clipboard events from regions that are not
 * editable are mostly left to the browser; the others pass through the input detector, the
 * plug-ins' hooks and the selection calculator in an order that each handler fixes. Focus is the
 * delicate part: flags on the instance and the page-wide pageFlags tell onFocus and onBlur which
 * changes the editor caused itself. Alongside, the caret's place is described to the input
 * detector after key releases and changes.
 */
import type { ClipboardEvent, FocusEvent, KeyboardEvent, MouseEvent, TouchEvent } from 'react';
import { type EngineController, hotkeys } from '../../engine/index.ts';
import { IS_ANDROID, IS_IOS } from '../../engine/platform.ts';
import { createPasteInputEvent } from '../clipboard/transfer.ts';
import type { ChangeNotifier } from '../controllerContext.ts';
import { OstrandSelectEvent } from '../core/OstrandSelectEvent.ts';
import { findCaretPosition } from '../dom/caretLocation.ts';
import { findNode, toElement } from '../dom/lookups.ts';
import { type ScrollTarget, scrollToSelection } from '../dom/scrolling.ts';
import type { InputDetector } from '../input/InputDetector.ts';
import { lendTextareaToMenu } from '../input/lendTextareaToMenu.ts';
import type { SelectionCalculator } from '../selection/SelectionCalculator.ts';
import { getHotkeyAction, isValidCopyOrCut } from './helpers.ts';
import {
  hasMultipleLeafKeyNode,
  isAvoidClickFocus,
  isInputTarget,
  isNotEditable,
} from './targets.ts';

/** Shared by all editors of the page. */
export const pageFlags = {
  /** The next blur comes from a touch that the editor handles: the focus stays. */
  touchStartFlag: false,
  isResettingFocus: false,
};

/** How long an iOS tap that ended a composition keeps its click from doing more. */
const COMPOSING_END_MS = 500;

/** How long typing goes on until the text area is compared with the paragraph, in milliseconds. */
const DESCRIBE_DELAY = 100;

/**
 * The two refs may be empty before mounting or after unmounting, so the handlers read `current`
 * anew at each event and allow for null.
 */
interface Dependencies {
  controller: EngineController;
  textarea: { readonly current: HTMLTextAreaElement | null };
  container: { readonly current: HTMLElement | null };
  getScrollContainer: () => ScrollTarget;
  inputDetector: InputDetector;
  selectionCalculator: SelectionCalculator;
}

/** Turns the events of an editor's page elements into hooks of its plug-ins. */
export class ContentEvents {
  readonly #dependencies: Dependencies;
  /**
   * Set by the press that ends an iOS composition; cleared by the click after it or by the timer,
   * whichever comes first.
   */
  #isComposingEnding = false;
  /**
   * True while the container holds the focus just so that Tab can go on from it.
   */
  #isLeavingByTab = false;
  /**
   * Undefined whenever no description is pending, which is what `??=` below relies on.
   */
  #describeTimer: ReturnType<typeof setTimeout> | undefined;
  #windowSize = { width: window.innerWidth, height: window.innerHeight };

  constructor(dependencies: Dependencies) {
    this.#dependencies = dependencies;
  }

  /**
   * Focusing scrolls an element into view by default, which would make the page jump to the text
   * area.
   */
  focusTextarea(): void {
    const { current } = this.#dependencies.textarea;
    if (current && current !== document.activeElement) current.focus({ preventScroll: true });
  }

  readonly onClick = (event: MouseEvent): void => {
    const { controller } = this.#dependencies;
    const { target } = event;
    // A field inside a widget that has taken the focus keeps it, and its clicks don't reach the
    // plug-ins.
    if (isNotEditable(target) && target === document.activeElement) return;
    if (isAvoidClickFocus(target)) return;
    if (!controller.readOnly) {
      // The press before this click has just run onOstrandBlur; going on would focus the editor
      // again at once.
      if (IS_IOS && this.#isComposingEnding) {
        this.#isComposingEnding = false;
        return;
      }
      // A target around two or more leaves is no hit on a particular text, so it doesn't bring the
      // focus by itself.
      const element = toElement(target);
      if (element && !hasMultipleLeafKeyNode(element)) controller.run('onOstrandFocus');
    }
    if (controller.value.isFocused) this.focusTextarea();
    controller.run('onClick', event);
  };

  /**
   * Plug-ins get the press first and can take it over by preventing its default. After that the
   * editor prevents the default itself, so that the browser neither moves the focus nor starts a
   * selection of its own.
   */
  readonly onMouseDown = (event: MouseEvent): void => {
    const { controller, inputDetector, selectionCalculator } = this.#dependencies;
    if (isNotEditable(event.target) || isAvoidClickFocus(event.target)) return;
    controller.run('onMouseDown', event);
    if (event.defaultPrevented) return;
    event.preventDefault();
    // On iOS, a press during a composition only ends it: the selection stays and the editor loses
    // its focus. The flag makes the following click stop early, and the timer clears it if that
    // click never comes.
    if (IS_IOS && controller.value.composing !== '' && !this.#isComposingEnding) {
      this.#isComposingEnding = true;
      inputDetector.onCompositionEnd();
      inputDetector.reset();
      controller.run('onOstrandBlur');
      setTimeout(() => {
        this.#isComposingEnding = false;
      }, COMPOSING_END_MS);
      return;
    }
    // The composition is finished before the calculator starts a selection, which may lie in
    // another text.
    inputDetector.onCompositionEnd();
    inputDetector.reset();
    selectionCalculator.onSelectStart(event);
    selectionCalculator.onMultipleClick(event);
    // Button 2 is the secondary one. When no plug-in handles onContextMenu, the browser's own menu
    // opens and needs the focused text area beneath it to offer its commands.
    if (event.button === 2 && !controller.hasHook('onContextMenu')) {
      if (!controller.value.isFocused) controller.run('onOstrandFocus');
      this.focusTextarea();
      lendTextareaToMenu(this.#dependencies.textarea.current, event, isValidCopyOrCut(controller));
    }
  };

  readonly onTouchStart = (event: TouchEvent): void => {
    if (isNotEditable(event.target)) return;
    this.#dependencies.selectionCalculator.onTapHoldStart(event);
  };

  /** A finger that moves scrolls. */
  readonly onTouchEnd = (event: TouchEvent): void => {
    this.#dependencies.selectionCalculator.onTapHoldEnd(event);
  };

  readonly onMouseMove = (event: MouseEvent): void => {
    this.#dependencies.controller.run('onMouseMove', event);
  };

  readonly onDrop = (event: React.DragEvent): void => {
    this.#dependencies.controller.run('onDrop', event);
  };

  /**
   * The detector sees the key first, then hotkeys, then plug-ins, then the selection calculator,
   * and Tab comes last. Each of the later steps is skipped once an earlier one has prevented the
   * default.
   */
  readonly onKeyDown = (event: KeyboardEvent): void => {
    const { controller, inputDetector, selectionCalculator } = this.#dependencies;
    if (isNotEditable(event.target)) return;
    // A falsy answer rules out hotkeys; exactly false also ends the handling here unless the
    // editor is read-only, where the selection calculator still gets the key.
    const mayGoOn = inputDetector.onKeyDown(event.nativeEvent);
    const action = mayGoOn ? getHotkeyAction(controller, event) : null;
    if (action) {
      event.preventDefault();
      controller.run('onAction', action);
      return;
    }
    if (!controller.readOnly) {
      this.#measure(event);
      if (IS_IOS && event.key === 'Enter') this.#resetFocus();
      if (mayGoOn === false) return;
      controller.run('onKeyDown', event);
    }
    if (!event.defaultPrevented) selectionCalculator.onKeyDown(event);
    if (!event.defaultPrevented && event.key === 'Tab') this.#leaveByTab();
  };

  readonly onKeyUp = (): void => {
    this.#dependencies.selectionCalculator.onKeyUp();
    this.#describeCaretIfNeeded();
  };

  /** Describes the caret's place to screen readers. Returns a function that stops it. */
  followCaret(changes: ChangeNotifier): () => void {
    // The listener hears only of later changes, so the present place is described first.
    this.#describeCaret();
    const unsubscribe = changes.listen(() => this.#describeCaretIfNeeded());
    return () => {
      // A pending timer has to go as well, or it would still describe a caret after the stop.
      unsubscribe();
      clearTimeout(this.#describeTimer);
      this.#describeTimer = undefined;
    };
  }

  /**
   * Without typed text the description is immediate. Otherwise the first call starts a timer that
   * later calls don't restart: calls at 0, 40 and 80 ms lead to one description at 100 ms, made
   * from the value of that moment.
   */
  #describeCaretIfNeeded(): void {
    if (!this.#dependencies.inputDetector.hasTypedText) {
      this.#describeCaret();
      return;
    }
    // What was typed is in the text area already; only a plug-in may have changed more.
    this.#describeTimer ??= setTimeout(() => {
      this.#describeTimer = undefined;
      this.#describeCaret();
    }, DESCRIBE_DELAY);
  }

  #describeCaret(): void {
    const { controller, inputDetector } = this.#dependencies;
    const { document, selection } = controller.value;
    const { focus } = selection;
    const block = document.getClosestBlockFromPoint(focus.key);
    if (!block) return;
    // The offset counts from the start of the block: a text that begins at 6 with the focus at 3
    // in it gives 9. A focus on the block itself, or on no text, gives 0.
    const isInText = focus.isTextPoint && block.key !== focus.key;
    inputDetector.describe(block.text, isInText ? block.getOffset(focus.key) + focus.offset : 0);
  }

  readonly onContextMenu = (event: MouseEvent): void => {
    const { controller } = this.#dependencies;
    const { target } = event;
    if (isNotEditable(target) || isInputTarget(target)) return;
    // Read before onOstrandFocus runs, so the tests below judge the selection that the user saw
    // when opening the menu.
    const { document: content, selection } = controller.value;
    if (!controller.readOnly) controller.run('onOstrandFocus');
    // A range stays if the menu is opened inside it, so that the entries apply to it. Outside of
    // it, or with a mere caret, the event first counts as a click.
    const node = selection.isExpanded ? findNode(toElement(target), controller) : null;
    if (selection.isCollapsed || (node && !content.isNodeInRange(node.key, selection))) {
      controller.run('onClick', event);
    }
    controller.run('onContextMenu', event);
  };

  /** The text area takes the keys, wherever in the editor the focus arrives. */
  readonly onFocus = (event: FocusEvent): void => {
    const { controller, textarea, container } = this.#dependencies;
    // Sending the focus back to the text area now would trap the Tab key in the editor.
    if (this.#isLeavingByTab) return;
    if (event.target === container.current) this.focusTextarea();
    else if (event.target === textarea.current && !pageFlags.isResettingFocus) {
      if (!controller.value.isFocused) controller.run('onOstrandFocus');
    }
  };

  readonly onBlur = (event: FocusEvent): void => {
    const { controller, textarea, inputDetector } = this.#dependencies;
    if (event.target !== textarea.current || pageFlags.isResettingFocus) return;
    // The flag serves for one blur: the focus is taken back and no hook hears of it.
    if (pageFlags.touchStartFlag) {
      pageFlags.touchStartFlag = false;
      textarea.current?.focus({ preventScroll: true });
      return;
    }
    // The page doesn't report the end of a composition that loses the focus.
    inputDetector.onCompositionEnd();
    const { selection } = controller.value;
    // When the whole window loses the focus, the text area remains the active element and a
    // read-only selection is kept. When the focus goes elsewhere in the page, it collapses to its
    // focus point.
    if (controller.readOnly && document.activeElement !== textarea.current) {
      const event = new OstrandSelectEvent({ selection: selection.moveToFocus() });
      controller.run('onOstrandSelect', event);
    }
    controller.run('onOstrandBlur');
  };

  /**
   * Events bubble up from fields inside widgets; those must copy their own text, not the editor's
   * selection.
   */
  readonly onCopy = (event: ClipboardEvent): void => {
    if (!isNotEditable(event.target)) this.#dependencies.controller.run('onCopy', event);
  };

  readonly onCut = (event: ClipboardEvent): void => {
    if (!isNotEditable(event.target)) this.#dependencies.controller.run('onCut', event);
  };

  readonly onPaste = (event: ClipboardEvent): void => {
    if (isNotEditable(event.target)) return;
    // Prevented in read-only mode too, so the browser never inserts the text into the text area by
    // itself.
    event.preventDefault();
    const { controller } = this.#dependencies;
    // The insert mode ends with this paste, even if the editor is read-only or a plug-in throws.
    try {
      if (controller.readOnly) return;
      controller.run('onPaste', createPasteInputEvent(event.clipboardData) ?? event);
    } finally {
      controller.clearInsertMode();
    }
  };

  /** An Android keyboard that opens must not cover the caret. */
  readonly onWindowResize = (): void => {
    const { controller, container, getScrollContainer } = this.#dependencies;
    const { isFocused, selection } = controller.value;
    if (!isFocused || !container.current) return;
    const previous = this.#windowSize;
    const { innerWidth: width, innerHeight: height } = window;
    this.#windowSize = { width, height };
    // A keyboard takes height only; a changed width means something else, such as a rotated
    // screen.
    if (!IS_ANDROID || height >= previous.height || width !== previous.width) return;
    const caret = findCaretPosition(selection.focus, 'end', container.current);
    if (!caret) return;
    // When the height drops from 800 to 500, a caret at 620 with height 20 is covered, as 640 >=
    // 500. One at 300 is still visible, and one at 900 was out of sight before, so neither makes
    // the editor scroll.
    const isCovered = caret.clientTop < previous.height && caret.clientTop + caret.height >= height;
    if (isCovered) {
      scrollToSelection(selection, container.current, getScrollContainer(), controller);
    }
  };

  #measure(event: KeyboardEvent): void {
    const { controller } = this.#dependencies;
    if (controller.value.composing !== '') controller.perfStart({ type: 'composing' });
    else if (controller.pendingType === 'input') {
      const isDelete = hotkeys.isDeleteBackward(event) || hotkeys.isDeleteForward(event);
      // Spreading false adds nothing, so keys that don't delete leave `subtype` out altogether.
      controller.perfStart({ type: 'input', ...(isDelete && { subtype: 'delete' }) });
    }
  }

  /** The system would go on to suggest quotation marks after Enter. */
  #resetFocus(): void {
    const { current } = this.#dependencies.textarea;
    // Both calls below send their events synchronously, so onBlur and onFocus see the flag and run
    // no hooks.
    pageFlags.isResettingFocus = true;
    current?.blur();
    current?.focus({ preventScroll: true });
    pageFlags.isResettingFocus = false;
  }

  /** The text area is elsewhere in the page: the key has to go on from the editor's own place. */
  #leaveByTab(): void {
    // The browser moves on from the focused element only after this handler returns. The timer
    // therefore clears the flag later, once onFocus has ignored the container's focus.
    this.#isLeavingByTab = true;
    this.#dependencies.container.current?.focus({ preventScroll: true });
    setTimeout(() => {
      this.#isLeavingByTab = false;
    });
  }
}
