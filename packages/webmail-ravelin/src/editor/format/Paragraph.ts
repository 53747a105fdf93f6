/*
 * Registers the `paragraph` command, which turns the selected blocks into another tag or gives
 * them attributes, and a selector that shows and changes the current block format.
 * `changeSelectedBlocks` supplies the blocks, and each goes through `changeBlock`, which decides
 * whether the element can stay or must be exchanged. Other commands can use this one too, by
 * passing attributes such as a style.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import { copyAttribute } from '../../dom/domUtils.ts';
import { labelSelectorButton } from '../../templates/editorChrome.ts';
import * as domHelper from '../dom/domHelper.ts';
import { removeFontStyle } from '../dom/fontElements.ts';
import {
  ToolbarParagraphSelector,
  type ToolbarParagraphSelectorConfig,
} from '../toolbar/ToolbarSelectors.ts';
import type { Editor } from '../types.ts';
import { changeSelectedBlocks } from './selectedBlocks.ts';

/** A block in one of these gets its format inside of it. */
const notExchange = ['TD', 'LI', 'PRE', 'TH', 'CAPTION', 'BLOCKQUOTE', 'DT', 'DD', 'CENTER'];

const textBlocks = ['DIV', 'P', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6'];

/** Block formats: plain text, and headings by their level. */
export class Paragraph extends BaseObject {
  static override className = 'Paragraph';

  initPlugin(editor: Editor): void {
    editor.commands.paragraph = {
      needFocus: 1,
      execCommand(_command, tagName, attributes) {
        changeSelectedBlocks(this, (blocks) => {
          for (const block of blocks) {
            changeBlock(block, String(tagName), attributes as Record<string, string> | undefined);
          }
        });
      },
      queryCommandValue() {
        const path = this.selection.getStartElementPath();
        // Without a heading around the start of the selection, the value is `div`, also for text
        // in a `P` or `LI`.
        const heading = path.find(({ tagName }) => /^H[1-6]$/.test(tagName));
        return heading?.tagName.toLowerCase() ?? 'div';
      },
    };
    const args: Partial<ToolbarParagraphSelectorConfig> = {
      onChangeParagraph: ({ value }) => void editor.execCommand('paragraph', value),
      onNodeChange() {
        this.setValue(editor.queryCommandValue('paragraph'));
      },
    };
    editor.addButton({
      name: 'paragraph',
      cfg_component_html: labelSelectorButton({
        name: 'paragraph',
        titleKey: 'editor.paragraph',
        cls: 'e_editor_toolbar_paragraph',
      }),
      cfg_component_type: ToolbarParagraphSelector,
      cfg_component_args: args,
    });
  }
}

function changeBlock(
  block: HTMLElement,
  tagName: string,
  attributes: Record<string, string> = {},
): void {
  const isSame = block.tagName === tagName.toUpperCase();
  // A heading that only gets another indent stays one.
  const keepsTag =
    isSame || (textBlocks.includes(block.tagName) && Object.keys(attributes).length > 0);
  const target = keepsTag ? block : exchangeBlock(block, tagName);
  const { style, ...others } = attributes;
  // The later declaration wins, so an added `text-indent:0em` replaces an earlier `2em` while
  // other properties stay.
  if (style) target.style.cssText += `;${style}`;
  domHelper.setAttributes(target, others);
}

function exchangeBlock(block: HTMLElement, tagName: string): HTMLElement {
  const created = block.ownerDocument.createElement(tagName);
  // The spread takes a copy first, since `childNodes` is live and shrinks while its nodes move.
  created.append(...block.childNodes);
  if (notExchange.includes(block.tagName)) {
    // The block is empty by now, so `<li>text</li>` becomes `<li><h2>text</h2></li>`.
    block.append(created);
  } else {
    copyAttribute(block, created);
    block.replaceWith(created);
  }
  // The look of a heading is that of its tag.
  for (const element of created.children) {
    if (tagName !== 'div') removeFontStyle(element as HTMLElement, 'font-size font-weight');
  }
  return created;
}
