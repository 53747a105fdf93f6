import { Inline, keyUtils, Text } from 'quintel-ostrand/model';

export interface InputLabelData {
  /** What the user can choose from. */
  items: readonly string[];
  /** Shown while the label is empty. */
  placeholder: string;
}

const labelType = 'inputLabel';

/** A blank in a prompt template. Its text is what the user has typed or chosen. */
export class InputLabel extends Inline {
  static createInputLabel({ items, placeholder = '' }: Partial<InputLabelData>): InputLabel {
    const text = placeholder === '' ? (items?.[0] ?? '') : '';
    return new InputLabel({
      key: keyUtils.create(),
      type: labelType,
      data: { items: items ?? [], placeholder },
      nodes: [Text.create(text)],
    });
  }

  /** Also true for a label that was read from stored or copied content. */
  static isInputLabel(this: void, node: unknown): node is Inline {
    return Inline.isInline(node) && node.type === labelType;
  }

  static getItems(this: void, { data }: Inline): readonly string[] {
    const { items } = data;
    return Array.isArray(items) ? items.filter((item) => typeof item === 'string') : [];
  }
}
