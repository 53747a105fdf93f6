/*
 * Watches the editor's text for changes and the pointer for marks, and joins the two through
 * `__oCorrectCache`. A change redraws the present marks on the next frame and, after a pause,
 * starts a scan that separates new texts from known ones, rebuilds the cache and draws the
 * results. The pointer handlers look a mark up in that cache and open an option for it, whose
 * events either write the correction through the command `replacecorrect` or drop the marks. The
 * functions that draw and find marks work on the fields of this object, so `initPlugin` has to set
 * them before anything else runs.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import { append } from '../../dom/domUtils.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { MouseEnterNav } from '../../mouse/hoverNavs.ts';
import { correctInlineOptionTpl } from '../../templates/editorChrome.ts';
import { type Editor, type EditorPlugin, selectionCommandFlags } from '../types.ts';
import { CorrectInlineOption } from './CorrectInlineOption.ts';
import {
  adjustCorrectResultPosition,
  type CorrectionHit,
  getCorrectInfoByPosition,
  removeCorrectContainer,
  removeMarks,
  removeStoreCorrectNodes,
  storeCorrectNodes,
} from './correctionDisplay.ts';
import { doCorrect, getAllTextNodes } from './correctionProcessor.ts';
import type { CorrectionFeedback, CorrectionItem, CorrectionState } from './corrections.ts';
import { followText } from './followText.ts';

declare module '../types.ts' {
  interface EditorExtensions {
    /** Whether mistakes are marked while the user writes. */
    __bCorrectProcessing?: boolean;
  }
}

/** How long the user pauses before the text is checked. */
const quietMs = 2000;
/** How long the pointer rests on a mark before its correction shows, and how long it may leave. */
const hoverMs = 200;
const leaveMs = 400;

const highlightClass = 'e_smart_correct_highlight';

type TimerId = ReturnType<typeof setTimeout> | undefined;

/**
 * Marks mistakes while the user writes, and offers a correction for each. Nothing in the text
 * changes until the user accepts one. The command `smartcorrect` switches it on and off.
 */
export class SmartCorrect extends BaseObject implements EditorPlugin, CorrectionState {
  static override className = 'SmartCorrect';

  /**
   * Maps a mistake to the replacement that was offered when the user ignored it; ignoring the same
   * mistake again overwrites the entry.
   */
  declare __oCorrectIgnoreWords: Map<string, string>;
  declare __oCorrectCache: CorrectionItem[];
  declare __oCorrectContainer: HTMLElement | null;
  /**
   * Marks drawn before the current redraw, held until their successors exist.
   */
  declare __oTempCorrectNodes: Element[];
  declare hasFailed: boolean;
  /**
   * The end of a chain of checks; a new check is appended to it and so begins when the one before
   * has settled.
   */
  declare private __oCorrectDeferred: Deferred<unknown>;
  declare private __oCorrectScanTimer: TimerId;
  declare private __oDisposeCorrectOptionTimer: TimerId;
  declare private __oCorrectInlineOption: CorrectInlineOption | null;
  declare private __oCorrectOptionMouseEnter: MouseEnterNav | null;
  declare private editor: Editor;
  declare private hoverTimer: TimerId;
  /**
   * The hit whose option is open. It is compared by its `edit`, so moving between several marks of
   * one edit keeps the option.
   */
  declare private shownHit: CorrectionHit | null;
  declare private redrawRequest: number | null;
  declare private resizeObserver: ResizeObserver | null;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.__oCorrectIgnoreWords = new Map();
    this.__oCorrectCache = [];
    this.__oCorrectContainer = null;
    this.__oTempCorrectNodes = [];
    this.__oCorrectDeferred = Deferred.createResolvedDeferred();
    this.__oCorrectInlineOption = null;
    this.__oCorrectOptionMouseEnter = null;
    this.hasFailed = false;
    this.shownHit = null;
    this.redrawRequest = null;
    this.resizeObserver = null;
    // Without a request function there are no commands, listeners or observer, and the plugin
    // stays idle.
    if (!editor.cfg_smartcorrect_request_func) return;
    editor.commands.smartcorrect = {
      ...selectionCommandFlags,
      // Called without a value, the command toggles, since the default is worked out from the flag
      // at each call.
      execCommand: (_name, isOn = !editor.__bCorrectProcessing) => this.setProcessing(!!isOn),
      queryCommandState: () => Number(!!editor.__bCorrectProcessing),
    };
    editor.commands.replacecorrect = {
      execCommand: (_name, hit: CorrectionHit) => this.writeCorrection(hit),
    };

    editor.on('input compositionend ChangeContent', () => {
      // Present marks follow the text within a frame, while the scan waits for the pause.
      this.redrawSoon();
      this.scanEditorCorrectInfo();
    });
    editor.on('mousemove', (evt) => this.followPointer(evt));
    editor.on('mouseleave', () => this.leaveMark());
    editor.on('keydown', () => this.disposeCorrectInlineOption());
    const onScroll = () => this.disposeCorrectInlineOption();
    // Scroll events of inner elements don't bubble, so it takes a capturing listener on the
    // document to notice them.
    editor.getDoc().addEventListener('scroll', onScroll, { capture: true, passive: true });
    // Also when a picture has loaded.
    this.resizeObserver = new ResizeObserver(() => this.redrawSoon());
    this.resizeObserver.observe(editor.getBody());
  }

  override dispose(): void {
    this.stop();
    this.resizeObserver?.disconnect();
    super.dispose();
  }

  private setProcessing(isOn: boolean): void {
    const { editor } = this;
    // An unset flag counts as off. Repeating the present state does nothing, so it neither starts
    // another scan nor clears twice.
    if (isOn === !!editor.__bCorrectProcessing) return;
    editor.__bCorrectProcessing = isOn;
    if (isOn) {
      this.scanEditorCorrectInfo();
    } else {
      this.stop();
      this.disposeCorrectInlineOption();
      removeCorrectContainer(this);
      // With an empty cache `redrawSoon` returns early, and switching on again checks the whole
      // text anew.
      this.__oCorrectCache = [];
    }
  }

  /**
   * Cancels what hasn't fired yet. A check that already waits in the chain is held back by
   * `isProcessing` instead.
   */
  private stop(): void {
    clearTimeout(this.__oCorrectScanTimer);
    clearTimeout(this.__oDisposeCorrectOptionTimer);
    clearTimeout(this.hoverTimer);
    if (this.redrawRequest) cancelAnimationFrame(this.redrawRequest);
    // Has to be reset, or `redrawSoon` would take the cancelled frame for a pending one and draw
    // no more.
    this.redrawRequest = null;
  }

  /**
   * Delayed steps ask this again when they run, because the editor may have been disposed or the
   * checking switched off in the meantime.
   */
  private isProcessing(): boolean {
    return (
      !this.objectDisposed && !this.editor.objectDisposed && !!this.editor.__bCorrectProcessing
    );
  }

  // Checking

  /** Checks the text once the user pauses. */
  scanEditorCorrectInfo(): void {
    if (!this.isProcessing()) return;
    // Each call restarts the wait: changes at 0 ms and 1500 ms lead to one scan, at 3500 ms.
    clearTimeout(this.__oCorrectScanTimer);
    this.__oCorrectScanTimer = setTimeout(() => {
      // Returning the run's Deferred from the callback makes the next check wait for it, so two
      // runs don't rebuild the cache at the same time.
      this.__oCorrectDeferred = this.__oCorrectDeferred
        .then(() => {
          // The end of a composition starts another wait.
          const canRun = this.isProcessing() && !this.editor.getKeyNav().isComposition();
          return canRun ? this.run() : undefined;
        })
        // The next pause tries again.
        .otherwise(() => undefined);
    }, quietMs);
  }

  private run(): Deferred<unknown> {
    return this.prepareToCorrect().then(({ processList, adjustList }) =>
      this.startToCorrect(processList, adjustList),
    );
  }

  /** Divides the texts into those to check and those whose result is known. */
  prepareToCorrect(): Deferred<{ processList: CorrectionItem[]; adjustList: CorrectionItem[] }> {
    const { editor } = this;
    // Joins neighbouring text nodes and drops empty ones, so a word that editing has split is
    // checked in one piece.
    editor.getBody().normalize();
    // An item is known if it has a result and its text is still the one the result belongs to. One
    // without a result goes out again.
    const known = this.__oCorrectCache.filter(
      ({ target, sourceText, markedText }) => target && sourceText === markedText,
    );
    // If several items have the same text, the last one wins in `byText`.
    const byNode = new Map(known.map((item) => [item.node, item]));
    // An undo replaces every node.
    const byText = new Map(known.map((item) => [item.sourceText, item]));
    const processList: CorrectionItem[] = [];
    const adjustList: CorrectionItem[] = [];
    for (const item of getAllTextNodes(editor.getDoc(), editor.cfg_unchecked_selector)) {
      const same = byNode.get(item.node);
      // The item of the same node comes first, and one with equal text stands in when the node is
      // new or its text has changed.
      const equal = same?.sourceText === item.sourceText ? same : byText.get(item.sourceText);
      if (!equal) {
        processList.push(item);
        continue;
      }
      // The edits are copied without their marks, because several nodes may draw on one result by
      // its text and each needs marks of its own. Flags such as `hasCorrected` are carried over.
      const edits = equal.target?.edits?.map((edit) => ({ ...edit, correctNodes: undefined }));
      adjustList.push({ ...item, target: { edits } });
    }
    return Deferred.createResolvedDeferred({ processList, adjustList });
  }

  /** The marks of changed texts stay until the new ones are there. */
  startToCorrect(processList: CorrectionItem[], adjustList: CorrectionItem[]): Deferred<unknown> {
    // The open option refers to an edit that the new cache replaces with a copy, so it can't
    // outlive this step.
    this.disposeCorrectInlineOption();
    // Has to come before any drawing: whatever is stored here is removed at the end, and later it
    // would include the new marks.
    storeCorrectNodes(this);
    this.__oCorrectCache = [...adjustList, ...processList];
    // Known results are drawn first and don't wait for the check of the others. The old marks go
    // in the end even if that check fails.
    return adjustCorrectResultPosition(this, this.editor, adjustList)
      .then(() => doCorrect(this, this.editor, processList))
      .always(() => removeStoreCorrectNodes(this));
  }

  private redrawSoon(): void {
    // One frame serves all the changes made before it, and without items there is nothing to move.
    if (this.redrawRequest || this.__oCorrectCache.length === 0) return;
    this.redrawRequest = requestAnimationFrame(() => {
      this.redrawRequest = null;
      if (!this.isProcessing()) return;
      for (const item of this.__oCorrectCache) followText(item);
      storeCorrectNodes(this);
      // Drawing is synchronous, so the old marks can go right after it, without waiting for the
      // returned Deferred.
      adjustCorrectResultPosition(this, this.editor, this.__oCorrectCache);
      removeStoreCorrectNodes(this);
      // A redraw makes new elements, so the mark that the option was aligned to is gone and the
      // option closes.
      if (this.shownHit && !this.shownHit.correctNode.isConnected) {
        this.disposeCorrectInlineOption();
      }
    });
  }

  // Offering a correction

  private followPointer(evt: MouseEvent): void {
    // Every move cancels a pending option, so it opens once the pointer has rested for 200 ms.
    clearTimeout(this.hoverTimer);
    // A pressed button means that the user is dragging or selecting, and an option would be in the
    // way.
    if (evt.buttons !== 0 || !this.__oCorrectContainer || !this.editor.isContentEditable()) return;
    const hit = getCorrectInfoByPosition(this, evt.pageX, evt.pageY);
    if (!hit) {
      this.leaveMark();
    } else if (hit.edit === this.shownHit?.edit) {
      this.stayOnMark();
    } else if (evt.clientX <= hit.correctNode.getBoundingClientRect().right) {
      // The lookup also accepts 24 pixels to the right of a mark, but an option opens only up to
      // the mark's own edge. With a right edge at 100, a pointer at 110 keeps an open option and
      // doesn't open a new one.
      this.hoverTimer = setTimeout(() => {
        if (this.isProcessing() && hit.correctNode.isConnected) this.createCorrectInlineOption(hit);
      }, hoverMs);
    }
  }

  private leaveMark(): void {
    clearTimeout(this.hoverTimer);
    // A running timer isn't restarted, so further moves away from the mark don't put the closing
    // off.
    if (!this.__oCorrectInlineOption || this.__oDisposeCorrectOptionTimer) return;
    this.__oDisposeCorrectOptionTimer = setTimeout(
      () => this.disposeCorrectInlineOption(),
      leaveMs,
    );
  }

  private stayOnMark(): void {
    clearTimeout(this.__oDisposeCorrectOptionTimer);
    // `leaveMark` reads this field as a sign that a timer runs; with a stale id left in it, the
    // option would no longer close by itself.
    this.__oDisposeCorrectOptionTimer = undefined;
  }

  createCorrectInlineOption(hit: CorrectionHit): void {
    this.disposeCorrectInlineOption();
    const { src, tgt } = hit.edit;
    // A blank replacement would show nothing to click, so a message with the trimmed mistake is
    // shown instead: for `src` " the" and an empty `tgt`, it is given "the".
    const correctText = tgt.trim() ? tgt : getMessage('smart.correct.remove', src.trim());
    const container = this.editor.getEditorContainer();
    const option = this.editor.registerChild(
      new CorrectInlineOption({
        cfg_dom_node: append(container, correctInlineOptionTpl({ correctText })),
        cfg_inline_container: container,
      }),
    );
    option.on('AcceptCorrect', () => {
      this.replaceCorrectText(hit);
      this.disposeCorrectInlineOption();
    });
    option.on('IgnoreCorrect', () => {
      this.ignoreCorrectText(hit);
      this.disposeCorrectInlineOption();
    });
    this.__oCorrectInlineOption = option;
    this.shownHit = hit;
    for (const { correctNode } of hit.edit.correctNodes ?? []) {
      correctNode.classList.add(highlightClass);
    }
    option.show({ alignTarget: hit.correctNode, direction: 'SOUTH', verticalSpacing: 8 });
    this.createCorrectOptionMouseEvent();
  }

  createCorrectOptionMouseEvent(): void {
    this.disposeCorrectOptionMouseEvent();
    const cfg_target = this.__oCorrectInlineOption?.getDomNode();
    if (!cfg_target) return;
    const watcher = new MouseEnterNav({ cfg_target, cfg_lock: 0 });
    // Entering the option cancels the closing that leaving the mark began, which gives the pointer
    // 400 ms to get across.
    watcher.on('MouseEnterCommand', () => this.stayOnMark());
    watcher.on('MouseLeaveCommand', () => this.leaveMark());
    this.__oCorrectOptionMouseEnter = watcher;
  }

  disposeCorrectInlineOption(): void {
    this.stayOnMark();
    this.disposeCorrectOptionMouseEvent();
    const { __oCorrectInlineOption: option } = this;
    // Cleared before the child is removed, so a nested call finds no option and returns below.
    this.__oCorrectInlineOption = null;
    this.shownHit = null;
    if (!option) return;
    this.removeAllCorrectNodesHighlight();
    this.editor.removeChild(option.componentId);
  }

  disposeCorrectOptionMouseEvent(): void {
    this.__oCorrectOptionMouseEnter?.dispose();
    this.__oCorrectOptionMouseEnter = null;
  }

  removeAllCorrectNodesHighlight(): void {
    for (const mark of this.__oCorrectContainer?.children ?? []) {
      mark.classList.remove(highlightClass);
    }
  }

  // The user's decision

  /** Accepts a correction, as one step of the undo history. */
  replaceCorrectText(hit: CorrectionHit): void {
    const { node } = hit.item;
    const src = node.data;
    followText(hit.item);
    const isThere =
      node.isConnected &&
      hit.item.target?.edits?.includes(hit.edit) &&
      src.startsWith(hit.edit.src, Number(hit.edit.pos));
    if (isThere) {
      // The feedback carries the text as it was before the change, so its `pos` fits its `src`.
      const { edit } = createFeedback('accept', src, hit);
      this.editor.execCommand('replacecorrect', hit).then(() => {
        this.editor.cfg_smartcorrect_feedback?.({ type: 'accept', src, edit });
      });
    } else {
      // The edit is out of date: its marks go, and the next scan decides anew.
      removeMarks(hit.edit);
      this.scanEditorCorrectInfo();
    }
  }

  private writeCorrection({ item, edit }: CorrectionHit): void {
    const { node, target } = item;
    const start = Number(edit.pos);
    const end = start + edit.src.length;
    removeMarks(edit);
    // `correctResultFilter` passes over edits with this flag, so the edit isn't drawn again.
    edit.hasCorrected = true;
    if (target) target.edits = target.edits?.filter((other) => other !== edit);
    const selection = this.editor.selection.getNative();
    // Read before the change, because `replaceData` moves a caret within the replaced characters
    // to their start. The result is a number only for a collapsed selection in this very node.
    const caret = selection?.isCollapsed && selection.anchorNode === node && selection.anchorOffset;
    node.replaceData(start, edit.src.length, edit.tgt);
    // It would jump to the start of the word.
    if (typeof caret === 'number' && caret > start && caret <= end) {
      selection?.collapse(node, start + edit.tgt.length);
    }
  }

  ignoreCorrectText(hit: CorrectionHit): void {
    const { edit, item } = hit;
    edit.hasCorrected = true;
    this.__oCorrectIgnoreWords.set(edit.src, edit.tgt);
    this.ignoreExistedCorrectOption(edit.src);
    this.editor.cfg_smartcorrect_feedback?.(createFeedback('ignore', item.node.data, hit));
  }

  /** Removes the marks of this mistake everywhere. */
  ignoreExistedCorrectOption(src: string): void {
    for (const { target } of this.__oCorrectCache) {
      if (!target?.edits) continue;
      for (const edit of target.edits) if (edit.src === src) removeMarks(edit);
      // `removeMarks` has just cleared `correctNodes` of the ignored edits, so they drop out here,
      // as do edits that weren't drawn.
      target.edits = target.edits.filter((edit) => edit.correctNodes);
    }
  }
}

/**
 * Copies the plain values of an edit and leaves its mark elements out. The outer `src` is the
 * whole text, the inner one just the mistake.
 */
function createFeedback(
  type: CorrectionFeedback['type'],
  src: string,
  { edit }: CorrectionHit,
): CorrectionFeedback {
  const { confidence, pos, src: mistake, tgt } = edit;
  return { type, src, edit: { confidence, pos, src: mistake, tgt } };
}
