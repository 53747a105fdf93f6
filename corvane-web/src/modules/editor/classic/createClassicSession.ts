import { editorProfile, sanitizeHtmlToFragment } from 'corvane-html-sanitizer';
import { observable } from 'corvane-utils';
import { prepareForEditorDisplay } from 'editor-content/sanitize';
import {
  allPlugins,
  defaultToolbar,
  type EditorPluginClass,
  RavelinEditor,
  ToolbarManager,
} from 'webmail-ravelin/editor';
import type {
  BodyImage,
  ClassicEditorInstance,
  ComposeEditorHandle,
} from '#web/service/bodyEditor/index.ts';
import { assistantHighlight } from '../assistant/useAssistantReference.ts';
import { findCaret, firstLineOffset, readCaretOffset } from '../core/caretOffset.ts';
import { isBodyEmpty, isFirstLineBlank } from '../core/contentProbe.ts';
import { toDefaultSegmentFormat } from '../core/defaultFormat.ts';
import { createPendingUploads } from '../core/pendingUploads.ts';
import { transformImageSources, transformImageSrcInHtml } from '../images/imageSources.ts';
import type { HeldQuote } from '../quote/useCollapseQuote.ts';
import { createProofreadingConfig } from './createProofreadingConfig.ts';
import { forwardKeyboardEvents, forwardMouseEvents, forwardTransfers } from './forwardEvents.ts';
import { getFontFamilyList } from './getFontFamilyList.ts';
import { createImageUploadExtPlugin, getUploadProcessor } from './imageUpload.ts';
import type { PureEditorProps } from './pureEditorProps.ts';
import { readFontStyle } from './readFontStyle.ts';
import { takeOverImageCopies } from './takeOverImageCopies.ts';

interface SessionOptions {
  element: HTMLElement;
  getProps: () => PureEditorProps;
  /** The quoted mail, which stays out of the editor until the user wants to see it. */
  quote: HeldQuote;
  label: string;
  language: string;
  plugins: readonly EditorPluginClass[];
  /** Names of buttons that come before the editor's own. */
  toolbarKeys: readonly string[];
}

/** The dark theme turns the colors of the whole frame around. Pictures keep theirs. */
const frameStyle = `
html[data-dark] img { filter: invert(1) hue-rotate(180deg); }
::highlight(${assistantHighlight}) { background-color: #cfe3fc; }
`;

/** Their content has to go or to be inlined, which takes another parse of the whole body. */
const documentTags = /<(?:style|script|iframe|object|embed|base|link|meta)\b/i;

const sanitize = (html: string) =>
  sanitizeHtmlToFragment(
    documentTags.test(html) ? prepareForEditorDisplay(html) : html,
    editorProfile,
  );

/** Lets relative URLs in the text load from the account's service. */
export function appendBaseTagInRavelinIframe(iframe: HTMLIFrameElement, href: string): void {
  const doc = iframe.contentDocument;
  if (!doc) {
    console.error('Cannot find ravelin iframe. append <base/> failed.');
    return;
  }
  const base = doc.createElement('base');
  base.href = href;
  doc.head.append(base);
}

/** One mounted classic editor, with the same handle as the newer one. */
export function createClassicSession(options: SessionOptions) {
  const { element, getProps, quote, label } = options;
  const uploads = createPendingUploads();
  const { fontSize, fontFamily, textColor } = toDefaultSegmentFormat(getProps().defaultFontStyle);
  const lineStyle = { fontSize, fontFamily: fontFamily ?? '', color: textColor ?? '' };
  let isHostWriting = false;

  const toDisplayHtml = (html: string) => {
    const { imageSrcTransformer } = getProps();
    return imageSrcTransformer
      ? transformImageSrcInHtml(html, imageSrcTransformer.toDisplaySrc)
      : html;
  };

  async function readPicture(src: string): Promise<string> {
    const read = await getProps().readImage?.(src);
    if (!read) return src;
    if (read.isErr()) throw new Error(read.value.reason);
    return read.value;
  }

  const { imageUpload, imageSrcTransformer: images } = getProps();
  const uploadPicture = imageUpload && getUploadProcessor(imageUpload, imageUpload.onError);
  const proofreading = createProofreadingConfig();
  const editor = new RavelinEditor({
    ...(getProps().canProofread && proofreading.config),
    cfg_dom_node: element,
    cfg_plugins: [
      ...allPlugins,
      ...options.plugins,
      imageUpload &&
        createImageUploadExtPlugin(imageUpload, (src) => images?.toDisplaySrc(src) ?? src),
    ],
    cfg_image_uploader_args: uploadPicture && {
      cfg_processsor_list: [
        (bean) => {
          const upload = uploadPicture(bean);
          uploads.add(Promise.resolve(upload));
          return upload;
        },
      ],
    },
    cfg_toolbar_manager_type: ToolbarManager,
    cfg_toolbar: [...options.toolbarKeys, '|', defaultToolbar].join(' '),
    cfg_font_family_list: getFontFamilyList(getProps(), options.language),
    cfg_show_font_settings: Boolean(getProps().onSaveDefaultFont),
    cfg_link_editable: true,
    cfg_image_rotatable: true,
    cfg_read_image_func: getProps().readImage && readPicture,
    cfg_read_host_state: quote.getState,
    cfg_frame_title: label,
    cfg_frame_style: frameStyle,
    cfg_sanitize_func: sanitize,
    cfg_block_render() {
      const block = this.getDoc().createElement('div');
      Object.assign(block.style, lineStyle);
      block.append(this.getDoc().createElement('br'));
      return block;
    },
  });
  proofreading.connect(editor, undefined);
  const body = editor.getBody();
  Object.assign(body.style, lineStyle);
  body.role = 'textbox';
  body.ariaMultiLine = 'true';
  body.ariaLabel = label;

  const showsPlaceholder = observable(false);
  const notifyChange = () => {
    showsPlaceholder.setValue(isBodyEmpty(body));
    if (!isHostWriting) getProps().onChange?.();
  };
  /** Reaches the host's plug-ins, which know the newer editor's events. */
  const notifyPlugins = (source: 'Paste' | 'SetContent') => {
    for (const plugin of getProps().plugins ?? []) {
      plugin.onPluginEvent?.({ eventType: 'contentChanged', source });
    }
  };
  /** The host knows about its own writes, so they are not reported back as changes. */
  function writeForHost(write: () => void): void {
    isHostWriting = true;
    try {
      write();
    } finally {
      isHostWriting = false;
    }
    // Until the user edits, there is also room for it above a signature.
    const hasRoom = Boolean(getProps().placeholder) && isFirstLineBlank(body);
    showsPlaceholder.setValue(hasRoom || isBodyEmpty(body));
  }

  editor.on('AfterGetContent', (record) => {
    const toExportSrc = getProps().imageSrcTransformer?.toExportSrc;
    if (record.outputCleanup === false || !toExportSrc) return;
    record.content = transformImageSrcInHtml(record.content ?? '', toExportSrc);
  });
  editor.on('input', notifyChange);
  editor.on('keydown', (event) => {
    // It sends the mail, which must not get another line by that.
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) event.preventDefault();
  });
  editor.on('ChangeContent', (change) => {
    if (change) notifyChange();
    // It is a picture that the host has to upload.
    if (change?.cmdName === 'imagerotate') notifyPlugins('Paste');
  });
  // The history has recorded the text and the quote before.
  editor.on('BeforeSetContent', quote.commit);
  editor.on('ChangeLevel', ({ type, level }) => {
    if (type === 'add') return;
    if (level.hostState) quote.setState(level.hostState);
    notifyChange();
    notifyPlugins('SetContent');
  });
  editor.on('BeforeUserPaste', (pasted) => {
    if (images) transformImageSources(pasted, images.toDisplaySrc);
  });
  editor.on('ChangeDefaultSettings', () => {
    getProps().onSaveDefaultFont?.(readFontStyle(editor, getProps().defaultFontStyle));
  });
  editor.on('WaitForPaste', (paste) => uploads.add(Promise.resolve(paste)));
  // Pictures in pasted HTML are for the host to upload. Those pasted as files don't come here.
  editor.on('AfterPaste', () => notifyPlugins('Paste'));

  const iframe = editor.getIframe();
  const { baseUrl } = getProps();
  if (baseUrl) appendBaseTagInRavelinIframe(iframe, baseUrl);
  const stops = [forwardMouseEvents, forwardKeyboardEvents, forwardTransfers].map((forward) =>
    forward(iframe),
  );

  const imageCopies = takeOverImageCopies(editor, getProps);

  const handle: ComposeEditorHandle = {
    getContent: () =>
      editor.objectDisposed ? undefined : quote.processAfterGet(editor.getContent()),
    setContent(html) {
      if (editor.objectDisposed) return;
      const remaining = toDisplayHtml(quote.processBeforeSet(html));
      writeForHost(() => editor.setContent(remaining));
    },
    insertHtml(html) {
      if (editor.objectDisposed) return;
      writeForHost(() => editor.execCommand('inserthtml', toDisplayHtml(html)));
    },
    markDirty: () => editor.nodeChanged(),
    waitForPendingUploads: uploads.wait,
    waitForPendingImageUpload: uploads.wait,
    waitForPendingCut: imageCopies.waitForPendingCut,
    getRoot: () => (editor.objectDisposed ? undefined : body),
    getCaretOffset: () =>
      editor.isFocus() ? readCaretOffset(body, editor.selection.getRange().toNative()) : undefined,
    focus() {
      if (!editor.objectDisposed) editor.focus();
    },
  };

  const instance: ClassicEditorInstance = {
    root: body,
    area: editor.getBodyHolder(),
    getCaret() {
      if (editor.objectDisposed) return undefined;
      const caret = editor.selection.getRange().toNative();
      caret.collapse(false);
      return caret;
    },
    focus: () => handle.focus?.(),
    insertHtml(html, range) {
      if (editor.objectDisposed || !editor.isContentEditable()) return false;
      // The user has to see what changes. Edits of the source replace the text.
      editor.fire('CloseSource');
      editor.focus();
      if (range && body.contains(range.startContainer) && body.contains(range.endContainer)) {
        const { startContainer, startOffset, endContainer, endOffset } = range;
        const place = editor.selection.createRange().setEnd(endContainer, endOffset);
        place.setStart(startContainer, startOffset).select(true);
      }
      editor.execCommand('inserthtml', toDisplayHtml(html));
      return true;
    },
    trackUpload: uploads.add,
    setProofreader: (proofreader) => proofreading.connect(editor, proofreader),
    async updateImages(matches, update) {
      const elements = [...body.querySelectorAll('img')].filter((each) => matches(readImage(each)));
      if (elements.length === 0) return;
      editor.execCommand('addundo', {});
      for (const element of elements) {
        const image = readImage(element);
        update(image);
        writeImage(element, image);
      }
      // As a step of its own it would come back after each undo, and hide the edits before it.
      editor.execCommand('addundo', { isSameLevel: true });
    },
  };

  writeForHost(() => {
    editor.execCommand('clearundo');
    editor.setContent(toDisplayHtml(quote.processedInitialContent));
  });

  const readBody = () => (editor.objectDisposed ? undefined : editor.getContent());
  quote.connect({ root: body, readers: [readBody] });

  /** Runs a change of the text as one step of the undo history. */
  function edit(change: () => void): void {
    editor.execCommand('addundo', {});
    change();
    editor.execCommand('addundo', {});
    notifyChange();
  }

  return {
    editor,
    handle,
    instance,
    showsPlaceholder,
    fontSize,
    focusAt(caretOffset = firstLineOffset) {
      editor.focus();
      const caret = findCaret(body, caretOffset);
      if (caret) editor.selection.getNative()?.collapse(caret.startContainer, caret.startOffset);
    },
    edit,
    showQuote() {
      // In the source view, it would be lost.
      editor.fire('CloseSource');
      edit(() => {
        const html = quote.restoreQuote();
        if (html) body.append(editor.sanitize(toDisplayHtml(html)));
        quote.commit();
      });
      editor.focus();
    },
    setDarkMode: (isDark: boolean) =>
      void editor.getDoc().documentElement.toggleAttribute('data-dark', isDark),
    dispose() {
      getProps().onEditorDispose?.(handle);
      for (const stop of stops) stop();
      editor.dispose();
    },
  };
}

export type ClassicSession = ReturnType<typeof createClassicSession>;

const readImage = (element: HTMLImageElement): BodyImage => ({
  src: element.getAttribute('src') ?? '',
  dataset: { ...element.dataset } as Record<string, string>,
});

function writeImage(element: HTMLImageElement, { src, dataset }: BodyImage): void {
  if (element.getAttribute('src') !== src) element.setAttribute('src', src);
  Object.assign(element.dataset, dataset);
}
