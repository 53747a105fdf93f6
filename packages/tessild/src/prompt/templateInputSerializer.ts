/*
 * Turns template text into an editor value, and an editor value back into plain text. A template
 * is cut at its labels into text nodes and label nodes, all in a single paragraph. On the way back
 * the blocks are joined by line breaks, and a space is added beside a label where two words would
 * run together.
 */
import { Block, Document, type Node, Text, Value } from 'quintel-ostrand/model';
import { InputLabel } from './InputLabel.ts';

/** "[placeholder{first, second}]" */
const labelPattern = /\[([^[\]]*)\{([^{}]*)\}\]/g;
const itemSeparator = /[,，、]/;

const createPrompt = (nodes: Node[]): Value =>
  Value.create({
    document: Document.create({ nodes: [Block.create({ type: 'paragraph', nodes })] }),
  });

const endsInWord = /[\p{Script=Latin}\p{N}]$/u;
const startsWithWord = /^[\p{Script=Latin}\p{N}]/u;

function readParagraph(block: Node): string {
  if (block instanceof Text || !block.nodes.some(InputLabel.isInputLabel)) return block.text;
  let text = '';
  let isBesideLabel = false;
  for (const node of block.nodes) {
    const isLabel = InputLabel.isInputLabel(node);
    if (node.text === '') {
      // An empty label still marks its place, so "a[x{}]b" left unfilled reads "a b". An empty
      // text between two labels leaves the mark as it is.
      isBesideLabel ||= isLabel;
      continue;
    }
    // Templates lose the spaces before a label: "a [{formal}]" must not become "aformal".
    const wouldTouch = endsInWord.test(text) && startsWithWord.test(node.text);
    if ((isLabel || isBesideLabel) && wouldTouch) text += ' ';
    text += node.text;
    isBesideLabel = isLabel;
  }
  return text;
}

/** Converts between template texts, what the prompt input edits, and the prompt that is sent. */
export const templateInputSerializer = {
  /** Takes a template. */
  command2Value(template: string): Value {
    const labels = [...template.matchAll(labelPattern)];
    if (labels.length === 0) return createPrompt([Text.create(template)]);
    const nodes: Node[] = [];
    let position = 0;
    for (const label of labels) {
      // "Write a [tone{formal, casual}] mail" gives the text "Write a", a label with the
      // placeholder "tone" and two items, and after the loop the text " mail".
      const [written, placeholder = '', choices = ''] = label;
      const leadIn = template.slice(position, label.index);
      if (leadIn !== '') nodes.push(Text.create(leadIn.trim()));
      // Empty braces split into one empty string, which the filter below removes, so such a label
      // has no items.
      const items = choices.split(itemSeparator).map((item) => item.trim());
      nodes.push(InputLabel.createInputLabel({ items: items.filter(Boolean), placeholder }));
      position = label.index + written.length;
    }
    if (position < template.length) nodes.push(Text.create(template.slice(position)));
    return createPrompt(nodes);
  },

  // Label syntax is not read here: brackets and braces stay as typed.
  text2Value: (text: string): Value => createPrompt([Text.create(text)]),

  /** An empty label adds nothing. */
  value2Text: ({ document }: Value): string => document.nodes.map(readParagraph).join('\n'),
};
