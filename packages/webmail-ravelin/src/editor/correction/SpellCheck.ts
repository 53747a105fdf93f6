/*
 * Sends the words of the text to a lookup and wraps each word that has suggestions in a `span`.
 * Lookup and marking meet in `SpellCache`: `callSpellCheck` fills it and `markTypos` reads it, so
 * marks can be taken off and put back without another request. After the first marking, typing
 * updates the mark at the caret, and copying hides the marks for a moment. A click on a mark opens
 * a `SuggestionMenu`, whose events run the commands set up in `initPlugin`.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { Deferred, type RejectReason } from '../../deferred/Deferred.ts';
import { getMessage } from '../../i18n/ravelinI18next.ts';
import { EDITING_MARK, keepSelection, unwrapMark } from '../core/editingMarks.ts';
import { isText } from '../dom/domHelper.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import type { Editor, EditorPlugin } from '../types.ts';
import { SpellCache } from './SpellCache.ts';
import { SuggestionMenu } from './SuggestionMenu.ts';
import { findTextNodes, typoClass } from './textToCheck.ts';
import { cleanQuotes, validWordToken, wordTokenizer } from './words.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** Looks words up. Without it, the editor has no spell check. */
    cfg_spellcheck_request_func?: (words: string[]) => Deferred<unknown>;
    /** Turns what that resolves to into suggestions by word. */
    cfg_spellcheck_convert_func?: (result: unknown) => Record<string, readonly string[]>;
  }
}

/**
 * Marks misspelt words when the user asks for it. A click on one offers what it may have been meant
 * to be.
 */
export class SpellCheck extends BaseObject implements EditorPlugin {
  static override className = 'SpellCheck';

  declare private editor: Editor;
  /**
   * Set by the first marking and not reset. Until then, typing and changes of level don't touch
   * the text.
   */
  private hasMarked = false;
  declare private remarkTimer: ReturnType<typeof setTimeout> | undefined;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    if (!editor.cfg_spellcheck_request_func) return;
    const { commands } = editor;
    commands.spellcheck = { execCommand: () => this.doSpellCheck() };
    commands.markalltypos = {
      execCommand: () => {
        // `markTypos` skips words that have a mark, so the old marks have to go first for the
        // present suggestions to decide.
        this.clearAllSpellCheckingSpans();
        this.markAllTypos();
      },
    };
    commands.ignoreword = { execCommand: (_name, word: string) => this.ignoreWords([word]) };
    commands.ignoreallword = {
      execCommand: () => this.ignoreWords(this.getMarks().map((mark) => mark.textContent)),
    };
    commands.markcorrect = {
      execCommand(_name, mark: HTMLElement, replacement: string) {
        unwrapTypoNode(mark, replacement);
      },
    };
    const titleKey = 'editor.spellcheck';
    editor.addButton(
      commandButton(editor, { name: 'spellcheck', iconCls: 'e_i_spellcheck', titleKey }),
    );

    editor.on('click', (evt, event) => {
      const mark = evt.target as HTMLElement;
      if (mark.className !== typoClass || !editor.isContentEditable()) return;
      evt.preventDefault();
      event.stopImmediatePropagation();
      this.showSuggestionsMenu(mark);
    });
    editor.on('input compositionend', () => this.followTyping());
    // The browser would copy their look, too.
    editor.on('copy cut dragstart', () => this.hideMarksForNow());
    editor.on('ChangeLevel', ({ type }) => {
      if (type !== 'add' && this.hasMarked) this.markAllTypos();
    });
  }

  override dispose(): void {
    clearTimeout(this.remarkTimer);
    super.dispose();
  }

  // Checking

  doSpellCheck(): void {
    const { editor } = this;
    this.callSpellCheck(this.scanWords()).then(
      () => this.whenNotComposing(() => void editor.execCommand('markalltypos')),
      (error) => {
        // Having no words to check or no suggestions leads to the success message, while a failed
        // request or a disposed editor shows nothing.
        if ((error as RejectReason | undefined)?.reason !== 'EMPTY_REJECT') return;
        editor.fire('ShowPromptTips', { text: getMessage('editor.prompt.success.spell.check') });
      },
    );
  }

  /** The words of the text, each once. */
  scanWords(): string[] {
    this.editor.getBody().normalize();
    let text = '';
    const nodes = this.findTextNodes();
    for (const [index, node] of nodes.entries()) {
      const { parentElement: parent } = node;
      // What was written right behind a marked word belongs to it.
      const isContinued =
        parent?.className === typoClass && parent.nextSibling === nodes[index + 1];
      // A marked "teh" with "re" right behind it gives "tehre ", one word. Other nodes are kept
      // apart by a space, so that "one" and "two" in neighbouring blocks don't become "onetwo".
      text += isContinued ? node.data : `${node.data} `;
    }
    const tokens = [...wordTokenizer(text)].map((token) => token.text).filter(validWordToken);
    return [...new Set(tokens.map(cleanQuotes))];
  }

  /** Stores the suggestions for misspelt words. Rejects if there are none. */
  callSpellCheck(words: string[]): Deferred<unknown> {
    const { editor } = this;
    const empty = () => Deferred.createRejectedDeferred({ reason: 'EMPTY_REJECT' });
    if (words.length === 0 || !editor.cfg_spellcheck_request_func) return empty();
    return editor.cfg_spellcheck_request_func(words).then((result) => {
      // The editor may have been disposed while the request was running.
      if (editor.objectDisposed) {
        return Deferred.createRejectedDeferred({ reason: 'DISPOSE_REJECT' });
      }
      const convert = editor.cfg_spellcheck_convert_func;
      // Without a convert function, the result itself has to map words to their suggestions.
      const suggestions = convert
        ? convert(result)
        : (result as Record<string, readonly string[]> | undefined);
      const entries = Object.entries(suggestions ?? {});
      if (entries.length === 0) return empty();
      for (const [word, list] of entries) SpellCache.setSuggestion(word, list);
      return undefined;
    });
  }

  // Marking

  private findTextNodes(): Text[] {
    return findTextNodes(this.editor.getBody(), this.editor.cfg_unchecked_selector);
  }

  private getMarks(): HTMLElement[] {
    return [...this.editor.getBody().querySelectorAll<HTMLElement>(`.${typoClass}`)];
  }

  markAllTypos(): void {
    this.hasMarked = true;
    for (const node of this.findTextNodes()) this.markTypos(node);
  }

  markTypos(node: Text): void {
    if (node.parentElement?.className === typoClass) return;
    let rest = node;
    let start = 0;
    // The tokenizer gets the text as it is before the first split, so its offsets count from the
    // start of the whole text.
    for (const token of wordTokenizer(node.data)) {
      if (!validWordToken(token.text) || !SpellCache.getSuggestion(cleanQuotes(token.text))) {
        continue;
      }
      // `start` is where `rest` begins in that whole text. In "see teh cat" the word at 4 is cut
      // off at 4 - 0, `rest` becomes " cat" and `start` 7; a word at 8 would then be cut at 8 - 7
      // = 1.
      const word = rest.splitText(token.start - start);
      rest = word.splitText(token.text.length);
      start = token.start + token.text.length;
      const mark = node.ownerDocument.createElement('span');
      mark.className = typoClass;
      mark.setAttribute(EDITING_MARK, 'unwrap');
      // Moving a text node takes a caret out of it, hence the wrapper around the move.
      keepSelection(word, () => {
        word.before(mark);
        mark.append(word);
      });
    }
  }

  clearAllSpellCheckingSpans(test?: (mark: HTMLElement) => boolean): void {
    for (const mark of this.getMarks()) {
      if (!test || test(mark)) unwrapTypoNode(mark);
    }
  }

  private ignoreWords(tokens: readonly string[]): void {
    const words = new Set(tokens.map(cleanQuotes));
    for (const word of words) {
      SpellCache.setIgnore(word);
      SpellCache.removeSuggestion(word);
      // Suggestions are stored by exact spelling, so the lower-case form needs a removal of its
      // own: ignoring "Teh" removes "Teh" and "teh", but not "TEH".
      SpellCache.removeSuggestion(word.toLowerCase());
    }
    this.clearAllSpellCheckingSpans((mark) => words.has(cleanQuotes(mark.textContent)));
  }

  /** The mark around the caret goes, or is put around the word alone, once that is written on. */
  private followTyping(): void {
    const { editor } = this;
    if (!this.hasMarked || editor.getKeyNav().isComposition()) return;
    const caret = editor.selection.getNative()?.anchorNode;
    // A space just typed may be in the caret's own node, in the one behind it, or behind the mark
    // around the caret.
    for (const node of [caret, caret?.nextSibling, caret?.parentElement?.nextSibling]) {
      if (isText(node)) joinSpace(node);
    }
    const mark = (isText(caret) ? caret.parentElement : (caret as Element | null))?.closest(
      `.${typoClass}`,
    );
    if (!mark) return;
    const [token] = wordTokenizer(mark.textContent);
    const isWhole = token?.text === mark.textContent;
    // The mark still holds exactly one word with suggestions, so it stays.
    if (isWhole && SpellCache.getSuggestion(cleanQuotes(token.text))) return;
    // Collected before the mark goes, as they can't be found through it afterwards. If "teh" has
    // grown to "teh cat", just "teh" gets a new mark.
    const texts = [...mark.childNodes].filter(isText);
    unwrapTypoNode(mark);
    for (const text of texts) this.markTypos(text);
  }

  private hideMarksForNow(): void {
    if (this.getMarks().length === 0) return;
    this.clearAllSpellCheckingSpans();
    clearTimeout(this.remarkTimer);
    // The timeout runs after the event has been handled, so the browser takes the text without
    // marks before they come back.
    this.remarkTimer = setTimeout(() => this.whenNotComposing(() => this.markAllTypos()));
  }

  /** An input method loses its text when something around it changes. */
  private whenNotComposing(run: () => void): void {
    const { editor } = this;
    if (editor.objectDisposed) return;
    if (!editor.getKeyNav().isComposition()) {
      run();
      return;
    }
    // Waits for one `compositionend` only, lets its other listeners finish, and then asks again,
    // since a new composition may have begun. The shared `remarkTimer` lets `dispose` cancel the
    // wait.
    const retry = () => {
      editor.off('compositionend', retry);
      clearTimeout(this.remarkTimer);
      this.remarkTimer = setTimeout(() => this.whenNotComposing(run));
    };
    editor.on('compositionend', retry);
  }

  // Suggestions

  showSuggestionsMenu(mark: HTMLElement): void {
    const { editor } = this;
    const word = mark.textContent;
    const suggestion = SpellCache.getSuggestion(cleanQuotes(word));
    // The cache is shared by the page, so the word may have been ignored in another editor since
    // it was marked. The outdated mark then just goes.
    if (!suggestion) {
      unwrapTypoNode(mark);
      return;
    }
    const menu = new SuggestionMenu();
    const choose = (command: string, ...args: unknown[]) => {
      editor.execCommand(command, ...args);
      menu.hide();
    };
    menu.toggle({
      trigger: mark,
      suggestion,
      onForShow: {
        ClickSpellCheckItem: ({ value }) => choose('markcorrect', mark, value),
        IgnoreSpellCheck: () => choose('ignoreword', word),
        IgnoreAllSpellCheck: () => choose('ignoreallword'),
      },
    });
  }
}

/**
 * The browser makes a space at either end of a text a non-breaking one. Where a word has or had a mark,
 * the text goes on behind it, and the line has to break there.
 */
function joinSpace(text: Text): void {
  const { previousSibling: previous } = text;
  const isContinued = isText(previous) || (previous as Element | null)?.className === typoClass;
  // Behind other whitespace an ordinary space would collapse, so the non-breaking one stays.
  if (!isContinued || /\s$/.test(previous?.textContent ?? '')) return;
  // Only a single non-breaking space with a visible character behind it is changed. One that
  // stands alone is kept, since an ordinary space at the end of a line wouldn't show.
  if (/^\u00a0[^\s\u00a0]/.test(text.data)) text.replaceData(0, 1, ' ');
}

/** Takes the mark off its word, and puts another word there if one is given. */
function unwrapTypoNode(mark: Element, replacement?: string): void {
  if (!mark.isConnected) return;
  if (replacement !== undefined) {
    // The replacement is passed as a function below, because `replace` would interpret a `$&` in a
    // plain string.
    const token = mark.textContent;
    // The quotes around the word stay.
    mark.textContent = token.replace(cleanQuotes(token), () => replacement);
  }
  unwrapMark(mark);
}
