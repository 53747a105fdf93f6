/*
 * Mounts the mail editor for browser tests and supplies the tools to operate it. renderEditor
 * waits for the toolbar, takes the editor instance from the ready callback and returns it with
 * helpers for selecting, reading the export and rendering again. The remaining helpers work beside
 * it: clipboard access, input-method events, pictures and an uploader under control of the test.
 * Permissions and composition go through the browser's DevTools protocol, since page scripts can't
 * produce them.
 */
import { KitThemeProvider } from 'corvane-component';
import { dark, tokens } from 'corvane-design-tokens';
import { createRef, StrictMode } from 'react';
import { expect, onTestFinished } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { renderInKit } from '#web/components/testing/renderInKit.tsx';
import { MailEditor } from '../mailEditor/MailEditor.tsx';
import type { MailEditorProps } from '../mailEditor/mailEditorProps.ts';
import type { ComposeEditorHandle, EditorInstance } from '../types.ts';

type Options = Partial<MailEditorProps> & { width?: number; isDark?: boolean };

export const parseHtml = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;
export const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Matches part of the name regardless of case, so several entries can fit and callers may need the
 * first.
 */
export const menuItem = (name: string) => page.getByRole('menuitem', { name, exact: false });
export const shownText = (text: string) => page.getByText(text, { exact: false });

/** Mounts the compose editor, wide enough for its whole toolbar. */
export async function renderEditor(initialContent: string, options: Options = {}) {
  await page.viewport(1400, 720);
  const ref = createRef<ComposeEditorHandle>();
  // StrictMode can mount the editor twice in development, so more than one instance may report
  // ready. The last one is taken as the live one.
  const instances: EditorInstance[] = [];
  const errors = document.createElement('p');
  // Errors reported by the editor become text on the page, where a test can find them.
  document.body.append(errors);
  onTestFinished(() => errors.remove());
  const view = ({ width = 1400, isDark, ...props }: Options) => (
    <StrictMode>
      <KitThemeProvider tokens={isDark ? dark : tokens}>
        <MailEditor
          ref={ref}
          style={{ width, height: 560 }}
          initialContent={initialContent}
          collapseQuote={false}
          searchPeople={async () => []}
          openLinkExternal={() => undefined}
          showError={(text) => errors.append(text)}
          onEditorReady={(ready) => instances.push(ready)}
          {...props}
        />
      </KitThemeProvider>
    </StrictMode>
  );
  const screen = await renderInKit(view(options));
  // The toolbar shows that the editor has rendered, so the instance and the handle are read after
  // it.
  await expect.element(page.getByRole('toolbar').first()).toBeInTheDocument();
  window.focus();
  const instance = instances.at(-1);
  if (!instance || !ref.current) throw new Error('The editor did not start');
  const handle = ref.current as Required<ComposeEditorHandle>;
  const { root, editor } = instance;
  const html = () => handle.getContent() ?? '';

  function select(text: string, collapseTo?: 'start' | 'end') {
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    // Stops at the first text node that contains the whole text; text split over several nodes is
    // not found. Without a match the walker stays on its last node, the index is -1 and the
    // expectation below fails with the text in its message.
    while (walker.nextNode() && !walker.currentNode.nodeValue?.includes(text));
    const start = walker.currentNode.nodeValue?.indexOf(text) ?? -1;
    expect(start, `"${text}" is in the body`).toBeGreaterThanOrEqual(0);
    const range = new Range();
    range.setStart(walker.currentNode, start);
    range.setEnd(walker.currentNode, start + text.length);
    // Without collapseTo the text itself stays selected; otherwise the caret goes before or behind
    // it.
    if (collapseTo) range.collapse(collapseTo === 'start');
    editor.setDOMSelection({ type: 'range', range, isReverted: false });
  }

  return {
    ...instance,
    handle,
    html,
    select,
    // Parses the exported content and not the live DOM, so markup that the editor adds for itself
    // shows up here if it leaks.
    body: () => parseHtml(html()),
    // Editors often write a typed space as a non-breaking one, so both compare as equal.
    text: () => parseHtml(html()).textContent.replaceAll('\u00a0', ' '),
    element: (selector: string, index = 0) =>
      page.elementLocator(root.querySelectorAll(selector)[index] ?? expect.unreachable(selector)),
    // Merges with the options of the first render, so a property from an earlier rerender is lost
    // unless it is passed again.
    rerender: (next: Options) => screen.rerender(view({ ...options, ...next })),
    unmount: screen.unmount,
  };
}

interface DevToolsSession {
  send(method: string, params: object): Promise<unknown>;
}
const devTools = () => cdp() as DevToolsSession;

/** The desktop host grants this to the application's pages. */
export async function allowClipboardAccess() {
  const { targetInfo } = (await devTools().send('Target.getTargetInfo', {})) as {
    targetInfo: { browserContextId: string };
  };
  // Permissions belong to a browser context, so the one that runs this page has to be named.
  const { browserContextId } = targetInfo;
  await devTools().send('Browser.grantPermissions', {
    browserContextId,
    permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
  });
}

/** Drives the browser's real input-method pipeline. */
export const inputMethod = {
  // Both selection ends equal the text length, which puts the caret behind the composed text: for
  // a text of 2 characters, at 2.
  compose: (text: string) =>
    devTools().send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    }),
  commit: (text: string) => devTools().send('Input.insertText', { text }),
};

/** Puts content on the real clipboard, as another application would. */
export async function putOnClipboard(formats: Record<string, string>) {
  const write = (event: ClipboardEvent) => {
    // Preventing the default makes the browser store the data set here instead of the selection,
    // and stopping the event keeps the editor's own copy handler out.
    event.preventDefault();
    event.stopImmediatePropagation();
    for (const [type, value] of Object.entries(formats)) event.clipboardData?.setData(type, value);
  };
  // The listener on the window captures the event before the editor does and removes itself after
  // one copy, so later copies behave normally.
  window.addEventListener('copy', write, { capture: true, once: true });
  await userEvent.copy();
}

/** Reads the real clipboard through a paste that goes nowhere. */
export async function readClipboard() {
  const content = { html: '', text: '' };
  const read = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    // The data can be read during the event alone, so it is copied into plain strings here.
    content.html = event.clipboardData?.getData('text/html') ?? '';
    content.text = event.clipboardData?.getData('text/plain') ?? '';
  };
  // Has to be registered before the paste is triggered. If no paste event arrives, both strings
  // stay empty.
  window.addEventListener('paste', read, { capture: true, once: true });
  await userEvent.paste();
  return content;
}

/**
 * Draws a filled rectangle, so the file is a real PNG that the browser can decode. The object URL
 * stays valid until the caller revokes it or the page goes away.
 */
export async function createPicture(width = 120, height = 60) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, width, height);
  const file = new File([await canvas.convertToBlob()], `picture-${width}.png`, {
    type: 'image/png',
  });
  return { file, url: URL.createObjectURL(file) };
}

/** An uploader whose uploads the test finishes one by one. */
export function createHeldUploader() {
  const uploads: PromiseWithResolvers<string | undefined>[] = [];
  return {
    uploadImage() {
      const upload = Promise.withResolvers<string | undefined>();
      uploads.push(upload);
      return upload.promise;
    },
    async finish(index: number, url: string | undefined) {
      // Waits until exactly index + 1 uploads have started, so finish(0) has to come before a
      // second upload begins.
      await expect.poll(() => uploads.length).toBe(index + 1);
      // Passing undefined ends the upload without an address.
      uploads[index]?.resolve(url);
    },
  };
}
