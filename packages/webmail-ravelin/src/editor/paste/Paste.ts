/*
 * Takes over the paste event, cleans copied HTML in a helper frame and inserts it between two
 * hidden markers. A paste runs from `handlePaste` through `cleanAndPaste` and `processHtml` to the
 * `paste` command, which ends in `inserthtml`. The markers and the stored HTML let the popup
 * replace the result later with its formatted, plain or restyled form. `cleaned` ties these steps
 * together: only HTML identical to the last cleaned result is inserted as already sanitised, so it
 * has to be set before the command runs.
 */
import { runInShortTasks } from 'corvane-utils/dom';
import { BaseObject } from '../../class/BaseObject.ts';
import { TargetLoading } from '../../component/TargetLoading.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { pasteRunningTpl } from '../../templates/editorChrome.ts';
import { element } from '../../templates/runtime.ts';
import { generator } from '../../utils/generator.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor, EditorPlugin, RangeBookmark } from '../types.ts';
import { cleanPastedHtml } from './cleanPastedHtml.ts';
import { type PasteSource, readPasteSource } from './clipboard.ts';
import { joinLine } from './joinLine.ts';
import { embedLocalImages, type PastedPictures } from './localImages.ts';
import { PasteOptionPopup } from './PasteOptionPopup.ts';
import { writePasteHtmlToIframe } from './pasteFrame.ts';
import { prepareForPlainPaste } from './plainText.ts';
import { removeTextStyles } from './removeTextStyles.ts';

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** The element whose content is about to be pasted. Listeners may change the content. */
    BeforeUserPaste: HTMLElement;
    AfterPaste: undefined;
    /** A paste takes a while. Whoever sends the text waits for it. */
    WaitForPaste: PromiseLike<unknown>;
    /** Pictures that were copied as files. */
    PasteImages: readonly File[];
  }
}

/** Two hidden elements around what was pasted last. */
interface PasteBookmark {
  /**
   * The ids find the markers in the document again, and the two HTML strings are what goes in
   * around the content.
   */
  startId: string;
  endId: string;
  startHtml: string;
  endHtml: string;
}

/** Longer HTML, some 5,000 cells, is cleaned in short tasks. */
const longHtmlLength = 300_000;

/** Cleans what is pasted from anywhere, and offers to keep only its text. */
export class Paste extends BaseObject implements EditorPlugin {
  static override className = 'Paste';

  declare private editor: Editor;
  /**
   * Belongs to the last framed insertion. A plain paste by command has no markers and leaves it as
   * it is.
   */
  declare private lastBookmark: PasteBookmark | null;
  /**
   * The HTML the popup can paste again, or null when there is nothing to repeat.
   */
  declare private lastHtml: string | null;
  /** The last result of `processHtml`, and the clipboard's own text for it. */
  declare private cleaned: { html: string; text?: string } | null;
  /** Its nodes, until they are inserted: to parse thousands of cells again takes a while. */
  declare private cleanedNodes: ChildNode[] | null;
  declare private popup: PasteOptionPopup | null;
  declare private loading: TargetLoading;
  /**
   * Stops a cleaning in short tasks when the editor goes away.
   */
  declare private stopping: AbortController;
  /** The frame for cleaning serves one paste at a time. */
  declare private running: Deferred<unknown>;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.lastBookmark = null;
    this.lastHtml = null;
    this.cleaned = null;
    this.cleanedNodes = null;
    this.popup = null;
    this.stopping = new AbortController();
    // Starts out resolved, so that the first paste has nothing to wait for.
    this.running = Deferred.createResolvedDeferred();
    const cfg_target = domUtils.append(editor.getEditorContainer(), pasteRunningTpl());
    this.loading = new TargetLoading({ cfg_target });

    // The insertion makes the undo level.
    const notNeedUndo = 1;
    editor.commands.paste = {
      notNeedUndo,
      // Other code can run this command with any HTML. Such HTML differs from `cleaned` and is
      // then sanitised by the insertion.
      execCommand: (_name, html: string) => this.paste(html),
    };
    editor.commands.insertplain = {
      notNeedUndo,
      execCommand: (_name, text: string) => void this.pastePlain(text, false),
    };
    editor.commands.matchstyle = {
      notNeedUndo,
      execCommand: () => void this.replacePasteByBookmark('matchStyle'),
    };
    editor.on('paste', (event) => this.handlePaste(event));
    editor.on('AfterPaste', () => this.addLinesBesideTables());
    const reposition = () => this.repositionPasteOption();
    editor.on('AfterScrollIntoView', reposition);
    // Scroll events of inner elements do not bubble, so it takes the capture phase to notice them
    // here.
    editor.getDoc().addEventListener('scroll', reposition, { capture: true, passive: true });
  }

  override dispose(): void {
    this.stopping?.abort();
    this.loading?.dispose();
    super.dispose();
  }

  private handlePaste(event: ClipboardEvent): void {
    const { editor } = this;
    // Returns before `preventDefault`, which leaves such a paste to the browser.
    if (!event.clipboardData || !editor.isContentEditable()) return;
    event.preventDefault();
    const source = readPasteSource(event.clipboardData, editor.isAlwaysPastePlain());
    // HTML comes first, then files, then text. Content copied with both HTML and pictures
    // therefore takes the HTML way, and its files reach `processHtml` with the source.
    if (source.html) this.cleanAndPaste(source.html, source);
    else if (source.files.length > 0) editor.fire('PasteImages', source.files);
    else if (source.text) editor.execCommand('insertplain', source.text);
  }

  private cleanAndPaste(html: string, source: PasteSource): void {
    const { editor } = this;
    // `always` lets the next paste start after a failed one, too. Otherwise one rejection would
    // stop all later pastes.
    const cleaning = this.running.always(() =>
      this.processHtml(editor, editor.getHelpIframe(), html, source),
    );
    this.running = cleaning;
    // Meanwhile the user may go on writing elsewhere.
    const place = cleaning.isFulfilled() ? null : this.markPlace();
    // The short tasks leave no room for a timer.
    if (place) this.loading.showLoading();
    const pasting = cleaning.then(
      (cleaned) => {
        // The selection goes back first, because the command inserts wherever it is.
        this.returnTo(place);
        // Has to precede the command: `paste` compares its HTML with this and would otherwise
        // treat the result as foreign.
        this.cleaned = { html: cleaned, text: source.text };
        editor.execCommand('paste', cleaned);
      },
      () => {
        // Disposing aborts the cleaning, which ends up here with no editor left to write to.
        if (this.objectDisposed) return;
        this.returnTo(place);
        // The insertion sanitises it.
        if (source.text) editor.execCommand('insertplain', source.text);
        else editor.execCommand('paste', html);
      },
    );
    const finished = pasting.always(() => this.loading.hideLoading());
    // Fired only for a paste that is still under way, with a promise that settles after insertion
    // or failure.
    if (place) editor.fire('WaitForPaste', finished);
  }

  private markPlace(): RangeBookmark {
    const range = this.editor.selection.getRange();
    const bookmark = range.createBookmark(true);
    // Creating the bookmark changes the DOM around the selection, so the range is selected anew.
    range.select(true);
    return bookmark;
  }

  private returnTo(place: RangeBookmark | null): void {
    if (place) this.editor.selection.getRange().moveToBookmark(place).select(true);
  }

  /** Resolves to HTML that is safe and looks like what was copied. */
  processHtml(
    editor: Editor,
    helpIframe: HTMLIFrameElement,
    html: string,
    pictures?: PastedPictures,
  ): Deferred<string> {
    const steps = cleanPastedHtml(editor, helpIframe, html);
    // Both ways run the same steps and differ only in pauses. HTML of exactly 300,000 characters
    // still runs at once.
    const cleaning: Deferred<HTMLElement | undefined> =
      html.length > longHtmlLength
        ? Deferred.when(runInShortTasks(steps, this.stopping.signal))
        : Deferred.createResolvedDeferred().then(() => runAtOnce(steps));
    return cleaning.then((body) => {
      // Without a body there is nothing to insert. The rejection leads to the failure branch of
      // `cleanAndPaste`, which checks for disposal.
      if (!body) return Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' });
      return embedLocalImages(body, pictures).then((missing) => {
        if (missing > 0) {
          editor.fire('ShowPromptTips', { text: getMessage('editor.paste.images.missing') });
        }
        // Listeners get the body after the pictures are embedded and before it is serialised, so
        // what they change is part of the result.
        editor.fire('BeforeUserPaste', body);
        joinLine(editor, body);
        const cleaned = body.innerHTML;
        // The nodes are an alternative to the string just read, so nothing may change them in
        // between. With a fill character in the content they are given up, and the string is
        // parsed again.
        this.cleanedNodes = cleaned.includes(domHelper.fillChar) ? null : [...body.childNodes];
        return cleaned;
      });
    });
  }

  private paste(html: string): void {
    // Drops the clipboard text as well, which would otherwise be pasted as the plain form of
    // unrelated HTML.
    if (html !== this.cleaned?.html) this.cleaned = null;
    if (this.editor.isAlwaysPastePlain()) {
      this.toPlainText(html).then((text) => this.pastePlain(text, false));
      return;
    }
    // Stored only for a formatted paste, as a plain one offers no other forms.
    this.lastHtml = html;
    this.pasteHtml(html, true);
  }

  /**
   * `isFramed` is true when the popup replaces an earlier paste. The text then gets new markers,
   * so that it can be replaced once more, and adds no undo level of its own.
   */
  pastePlain(text: string, isFramed: boolean): Deferred<unknown> {
    let html = prepareForPlainPaste(text);
    if (isFramed) {
      this.lastBookmark = this.createPasteBookmark();
      html = this.lastBookmark.startHtml + html + this.lastBookmark.endHtml;
    }
    const options = { cancelAddUndo: isFramed, isSanitized: true };
    return this.editor.execCommand('inserthtml', html, options).then(() => {
      if (isFramed) this.repositionPasteOption();
      this.editor.fire('AfterPaste');
    });
  }

  pasteHtml(html: string, isFromCommand: boolean): Deferred<unknown> {
    this.lastBookmark = this.createPasteBookmark();
    const { startHtml, endHtml } = this.lastBookmark;
    // Compares whole strings, so HTML whose styles were removed for `matchStyle` no longer matches
    // and is sanitised again.
    const isSanitized = html === this.cleaned?.html;
    const nodes = isSanitized ? this.cleanedNodes : null;
    // Inserting moves the nodes into the text, so they serve once. A later repetition starts from
    // the string.
    this.cleanedNodes = null;
    const content = nodes ? joinContent(startHtml, nodes, endHtml) : startHtml + html + endHtml;
    const options = { cancelAddUndo: !isFromCommand, isSanitized };
    return this.editor.execCommand('inserthtml', content, options).then(() => {
      // The first paste opens the popup. A repetition comes from that popup and only moves it to
      // the new end marker.
      if (isFromCommand) this.createPasteOption();
      else this.repositionPasteOption();
      this.editor.fire('AfterPaste');
    });
  }

  /** Pastes the last HTML once more, in place of what it had become. */
  replacePasteByBookmark(way: 'keepFormat' | 'keepPlain' | 'matchStyle'): Deferred<unknown> {
    const { lastHtml } = this;
    // With no stored HTML or a marker deleted by the user, this rejects before anything in the
    // text has changed.
    if (lastHtml === null || !this.selectLastRange()) return Deferred.createRejectedDeferred();
    this.editor.execCommand('backundo');
    if (way === 'keepPlain') {
      return this.toPlainText(lastHtml).then((text) => this.pastePlain(text, true));
    }
    // `keepFormat` repeats the stored string, which still equals `cleaned.html` after a normal
    // paste and so skips a second sanitising.
    return this.pasteHtml(way === 'matchStyle' ? removeTextStyles(lastHtml) : lastHtml, false);
  }

  /** Selects what was pasted last, if it is still there. */
  selectLastRange(): boolean {
    const { startId: start = '', endId: end = '' } = this.lastBookmark ?? {};
    // Both markers are required, since one alone does not tell how far the pasted content reaches.
    if (!this.getMarker(start) || !this.getMarker(end)) return false;
    const range = this.editor.selection.getRange();
    range.moveToBookmark({ id: true, start, end }).select(true);
    return true;
  }

  private toPlainText(html: string): Deferred<string> {
    // What the source program itself gave as text is preferred. `paste` has already dropped it if
    // it belongs to other HTML.
    const text = this.cleaned?.text;
    if (text) return Deferred.createResolvedDeferred(text);
    const { editor } = this;
    return writePasteHtmlToIframe(editor.getHelpIframe(), html).then(
      // biome-ignore lint/performance/useDomNodeTextContent: only this has line breaks and tabs.
      (body) => body.innerText,
    );
  }

  /**
   * Each call makes new ids, so that a repeated paste cannot find the markers of the one it
   * replaces.
   */
  createPasteBookmark(): PasteBookmark {
    const [startId, endId] = [0, 1].map(() => `_zuv_bookmark_${generator.id()}`) as [
      string,
      string,
    ];
    const toHtml = (id: string) =>
      element('span', { id, class: 'zuv_bookmark', style: 'display:none' });
    return { startId, endId, startHtml: toHtml(startId), endHtml: toHtml(endId) };
  }

  private getMarker(id: string | undefined): HTMLElement | null {
    return id ? this.editor.getDoc().getElementById(id) : null;
  }

  createPasteOption(): void {
    this.popup?.dispose();
    this.popup = null;
    const end = this.getMarker(this.lastBookmark?.endId);
    // The popup is placed at the end marker and cannot open without it.
    if (!end) return;
    this.popup = new PasteOptionPopup(this.editor, end, {
      KeepFormat: () => void this.replacePasteByBookmark('keepFormat'),
      KeepPlain: () => void this.replacePasteByBookmark('keepPlain'),
      MatchStyle: () => void this.editor.execCommand('matchstyle'),
      close: () => this.disposePasteOptionAndCache(),
    });
  }

  repositionPasteOption(): void {
    // Looked up by id each time, because a repetition puts a new marker into the text.
    const end = this.getMarker(this.lastBookmark?.endId);
    if (end) this.popup?.reposition(end);
  }

  /**
   * Closing the popup makes the paste final: the markers leave the text and the stored HTML is
   * dropped, so `replacePasteByBookmark` rejects from then on.
   */
  disposePasteOptionAndCache(): void {
    this.popup?.dispose();
    this.popup = null;
    this.getMarker(this.lastBookmark?.startId)?.remove();
    this.getMarker(this.lastBookmark?.endId)?.remove();
    this.lastBookmark = null;
    this.lastHtml = null;
    this.cleaned = null;
  }

  /** Nobody can write beside a table at the start or the end of the text. */
  private addLinesBesideTables(): void {
    // Tested before the bookmark is made, so that an ordinary paste leaves DOM and selection
    // alone.
    if (![false, true].some((atEnd) => this.hasTableAt(atEnd))) return;
    const range = this.editor.selection.getRange();
    const bookmark = range.createBookmark();
    // Each end is tested by itself. A text that consists of one table gets a line on both sides,
    // and one that only ends with a table gets a single line behind it.
    this.appendEmptyBlockWhenTable(false);
    this.appendEmptyBlockWhenTable(true);
    range.moveToBookmark(bookmark).select(true);
  }

  private appendEmptyBlockWhenTable(atEnd: boolean): void {
    if (!this.hasTableAt(atEnd)) return;
    const body = this.editor.getBody();
    if (atEnd) body.append(this.editor.getEmptyBlock());
    else body.prepend(this.editor.getEmptyBlock());
  }

  private hasTableAt(atEnd: boolean): boolean {
    // Starts from the deepest node at that end and looks upwards, so a table nested in other
    // elements is found, too.
    const find = atEnd ? domHelper.findLastDeepChild : domHelper.findFirstDeepChild;
    return !!domHelper.findParentByTagName(find(this.editor.getBody()), 'table', true);
  }
}

function joinContent(startHtml: string, nodes: ChildNode[], endHtml: string): DocumentFragment {
  const { content } = document.createElement('template');
  domUtils.append(content, startHtml);
  // `append` moves the nodes instead of copying them, which spares parsing a long table again but
  // empties their former parent.
  content.append(...nodes);
  domUtils.append(content, endHtml);
  return content;
}

/**
 * Runs the steps to their end without a pause. The yielded values are empty, and the result is
 * what the iterator returns with `done`.
 */
function runAtOnce<Result>(steps: Iterator<undefined, Result>): Result {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}
