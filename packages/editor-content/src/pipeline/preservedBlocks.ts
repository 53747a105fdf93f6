import { createFormatContainer } from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockGroup,
  DomToModelContext,
  DomToModelOption,
  ModelToDomOption,
} from 'roosterjs-content-model-types';
import { asMailFormat, PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY } from './mailFormat.ts';

export const usableClassNames = (classNames: readonly string[] = []) =>
  classNames.map((name) => name.trim()).filter(Boolean);

/** Options that carry the given class names of containers, tables and cells through the model. */
export function createPreservedBlockClassFormatOptions(classNames?: readonly string[]): {
  domToModelOptions: DomToModelOption;
  modelToDomOptions: ModelToDomOption;
} {
  const names = usableClassNames(classNames);
  if (names.length === 0) return { domToModelOptions: {}, modelToDomOptions: {} };

  const parse = (format: object, element: HTMLElement) => {
    const name = names.find((candidate) => element.classList.contains(candidate));
    if (name) asMailFormat(format)[PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY] = name;
  };
  const apply = (format: object, element: HTMLElement) => {
    const name = asMailFormat(format)[PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY];
    if (name) element.classList.add(name);
  };
  return {
    domToModelOptions: {
      additionalFormatParsers: { container: [parse], table: [parse], tableCell: [parse] },
    },
    modelToDomOptions: {
      additionalFormatAppliers: { container: [apply], table: [apply], tableCell: [apply] },
    },
  };
}

/** Returns the kept class name of a container, table or cell. */
export function readPreservedBlockClassName(format: object): string | undefined {
  return asMailFormat(format)[PRESERVED_BLOCK_CLASS_NAME_FORMAT_KEY];
}

/** The core's processor for `pre` is its general processor of format containers. */
export function processAsFormatContainer(
  group: ContentModelBlockGroup,
  element: HTMLElement,
  context: DomToModelContext,
): void {
  context.defaultElementProcessors.pre?.(group, element as HTMLPreElement, context);
}

/**
 * The core turns a div of inline content into a paragraph, whose format a later split would copy.
 * This keeps such a div a container, so that its class or layout stays on one element.
 */
export function processAsLastingContainer(
  group: ContentModelBlockGroup,
  element: HTMLElement,
  context: DomToModelContext,
): void {
  const index = group.blocks.length;
  processAsFormatContainer(group, element, context);
  const paragraph = group.blocks[index];
  if (paragraph?.blockType !== 'Paragraph' || paragraph.isImplicit) return;
  const { direction, textAlign, textIndent, lineHeight, whiteSpace } = paragraph.format;
  const container = createFormatContainer('div', paragraph.format);
  // The core never renders text layout on a container, so these would be lost there.
  const textLayout = Object.entries({ direction, textAlign, textIndent, lineHeight, whiteSpace });
  paragraph.format = Object.fromEntries(textLayout.filter(([, value]) => value));
  paragraph.isImplicit = true;
  container.blocks.push(paragraph);
  group.blocks[index] = container;
}
