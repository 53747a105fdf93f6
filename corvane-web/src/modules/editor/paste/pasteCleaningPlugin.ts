import { editorProfile, sanitizeFragmentInPlace } from 'corvane-html-sanitizer';
import {
  keepTableCaptions,
  MAIL_MENTION_CLASS_NAME,
  normalizePallDocFragment,
  processPastedText,
} from 'editor-content';
import { getSelectedSegments } from 'roosterjs-content-model-dom';
import type { BeforePasteEvent, EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { dropLineEnd, keepLineEnd } from '../clipboard/copiedLineEnd.ts';
import { isText } from '../core/nodeTypes.ts';
import { type ImageSrcTransformer, transformImageSources } from '../images/imageSources.ts';
import type { RoosterEditorProps } from '../types.ts';
import { pasteIntoLine } from './pasteIntoLine.ts';

const fontFamily = /(^|;)\s*font-family\s*:[^;]*/gi;

/** Word shows bullets as letters of a symbol font, which the core would give to the item's text. */
function removeBulletFonts(fragment: DocumentFragment): void {
  for (const marker of fragment.querySelectorAll('span[style*="mso-list"]')) {
    for (const span of [marker, marker.parentElement]) {
      const style = span?.tagName === 'SPAN' && span.getAttribute('style');
      if (span && style) span.setAttribute('style', style.replace(fontFamily, '$1'));
    }
  }
}

/** Browsers mark a partly copied paragraph like this. It would show in one line with those around it. */
function keepPartialParagraphs(fragment: DocumentFragment): void {
  for (const line of fragment.querySelectorAll<HTMLElement>('p, div, h1, h2, h3, h4, h5, h6')) {
    const { style } = line;
    const isMarked = style.getPropertyPriority('display') === 'important';
    if (isMarked && style.display === 'inline') style.removeProperty('display');
  }
}

const findFirstText = (root: Node) =>
  document.createTreeWalker(root, NodeFilter.SHOW_TEXT).nextNode();

/** Keeps the space with which a selection begins. It wouldn't show at the start of a line. */
function keepCopiedSpace(root: Element): void {
  const first = findFirstText(root);
  if (!isText(first) || !first.data.startsWith(' ') || first.parentElement?.closest('pre')) return;
  if (first.parentElement?.closest('p, div, li, h1, h2, h3, h4, h5, h6') !== root) {
    first.replaceData(0, 1, '\u00a0');
  } else if (first.parentElement === root) {
    // The browser's parser drops a space that no element contains.
    const wrapper = first.ownerDocument.createElement('span');
    first.replaceWith(wrapper);
    wrapper.append(first);
  }
}

/** Words that are moved or copied bring their space along, which would get lost where the paste begins. */
function keepFirstSpace(fragment: DocumentFragment): void {
  const first = findFirstText(fragment);
  // In a block, it may only be the formatting of the source.
  if (!isText(first) || first.parentElement?.closest('p, div, li, td, th, pre')) return;
  if (/^ \S/.test(first.data)) first.replaceData(0, 1, '\u00a0');
}

/** Returns whether pictures had to be left out, such as a word processor's, which are local files. */
function sanitizePasted(fragment: DocumentFragment): boolean {
  const images = [...fragment.querySelectorAll('img[src]')];
  // The fragment already belongs to the page, where an image's error handler would run.
  sanitizeFragmentInPlace(fragment, editorProfile);
  const emptied = images.filter((image) => !image.hasAttribute('src'));
  for (const image of emptied) image.remove();
  return emptied.length > 0;
}

function cleanPastedFragment(fragment: DocumentFragment, transformer?: ImageSrcTransformer) {
  normalizePallDocFragment(fragment);
  const lacksImages = sanitizePasted(fragment);
  removeBulletFonts(fragment);
  keepPartialParagraphs(fragment);
  keepTableCaptions(fragment);
  keepFirstSpace(fragment);
  for (const mention of fragment.querySelectorAll(`[class*="${MAIL_MENTION_CLASS_NAME}"]`)) {
    mention.removeAttribute('contenteditable');
  }
  if (transformer) transformImageSources(fragment, transformer.toDisplaySrc);
  return { lacksImages };
}

/** The core makes black what has no colour of its own. It gets that of the text around the caret. */
function pasteInTextColor(
  editor: IEditor,
  { clipboardData, fragment, domToModelOption }: BeforePasteEvent,
): void {
  const { modelBeforePaste } = clipboardData;
  const [segment] = modelBeforePaste ? getSelectedSegments(modelBeforePaste, true) : [];
  const textColor = segment?.format.textColor;
  const { customized } = editor.getEnvironment().domToModelSettings;
  const readChildren = customized.processorOverride?.child;
  domToModelOption.processorOverride.child = (group, parent, context) => {
    if (parent === fragment) context.segmentFormat = { ...context.segmentFormat, textColor };
    (readChildren ?? context.defaultElementProcessors.child)?.(group, parent, context);
  };
}

/** Cleans what is pasted and maps image URLs both ways. Install it after the core's paste plugin. */
export function createPasteCleaningPlugin(
  getProps: () => RoosterEditorProps,
  onImagesMissing: () => void,
): EditorPlugin {
  let editor: IEditor | undefined;
  return {
    getName: () => 'CorvanePasteCleaning',
    initialize(instance) {
      editor = instance;
    },
    dispose() {
      editor = undefined;
    },
    onPluginEvent(event) {
      const { imageSrcTransformer, copyEditorImages } = getProps();
      if (event.eventType === 'beforePaste') {
        const endsLine = editor && dropLineEnd(editor.getDOMSelection(), event.fragment);
        const { lacksImages } = cleanPastedFragment(event.fragment, imageSrcTransformer);
        if (lacksImages) onImagesMissing();
        if (editor) {
          event.domToModelOption.processorOverride['#text'] = processPastedText;
          pasteInTextColor(editor, event);
          pasteIntoLine(editor, event, endsLine);
        }
      }
      if (event.eventType === 'beforeCutCopy') {
        keepCopiedSpace(event.clonedRoot);
        if (editor) keepLineEnd(editor.getDOMSelection(), event);
      }
      // A host that embeds the images needs their display URLs to read them.
      if (event.eventType === 'beforeCutCopy' && imageSrcTransformer && !copyEditorImages) {
        transformImageSources(event.clonedRoot, imageSrcTransformer.toExportSrc);
      }
    },
  };
}
