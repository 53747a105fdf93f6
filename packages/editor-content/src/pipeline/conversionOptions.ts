/*
 * Builds the options for both directions of the core's conversion: reading DOM into a content
 * model, and rendering a model as DOM. The first half registers processors, which choose the kind
 * of model block for an element, and parsers, which store extra styles in its format record. The
 * second half registers appliers that write such styles back, and handlers that render blocks.
 * Both halves take the same class names and layout flag, and a caller should pass equal values to
 * both, or what was read in one mode is not written in the other.
 */
import type {
  ContentModelBlockGroup,
  ContentModelHandler,
  DomToModelOption,
  ElementProcessor,
  ModelToDomOption,
} from 'roosterjs-content-model-types';
import {
  isTransparentParagraph,
  processLayoutAnchor,
  processTransparentParagraph,
  renderLayoutParagraph,
} from '../layout/blockLinks.ts';
import { processBodyPart, renderBlocks } from '../layout/bodyParts.ts';
import {
  applyBox,
  applyCellLayout,
  applyImagePosition,
  applyInline,
  applyTableLayout,
  isLayoutBox,
  isSpacer,
  parseBox,
  parseCellLayout,
  parseImagePosition,
  parseInline,
  parseTableLayout,
  processSpacer,
  renderLayoutContainer,
} from '../layout/layoutBoxes.ts';
import { processChildren, separateLists } from '../lists/listStructure.ts';
import { processMentionCandidate } from '../mentions/mailMention.ts';
import { applyTableCellSpacing, tableCellSpacingParser } from '../tables/cellSpacing.ts';
import { parseImportedBorder, parseImportedBorderColor } from '../tables/importedBorders.ts';
import {
  processTableScrollContainer,
  processTableWithScrollContainer,
  renderTableWithScrollContainer,
} from '../tables/scrollContainer.ts';
import {
  applyBackgroundImage,
  hasBackgroundImage,
  parseBackgroundImage,
  parseTableRowBackground,
} from './backgroundImage.ts';
import {
  applyPreBorderBox,
  applyQuoteMargins,
  applyUnfoldedQuote,
  parseCenter,
  parseDividerAlignment,
  parsePreBorderBox,
  parseUnfoldedQuote,
} from './blockFormats.ts';
import { keepTextNodes } from './keptTextNodes.ts';
import {
  processListItemWithModelElement,
  renderListItemWithModelElement,
} from './listItemElements.ts';
import {
  applyTextStyle,
  isInlineBox,
  mailElementProcessors,
  parseLinkColor,
  parseTextStyle,
  processInlineBox,
} from './mailElements.ts';
import { renderBlock } from './movedContent.ts';
import { joinBareParagraphs, processText } from './paragraphText.ts';
import {
  createPreservedBlockClassFormatOptions,
  processAsFormatContainer,
  processAsLastingContainer,
  usableClassNames,
} from './preservedBlocks.ts';
import { processParagraphElement } from './unchangedContent.ts';

/**
 * Without `preserveMailLayout`, flex rows, floats and block links get no treatment of their own.
 * `htmlToContentModel` puts another `#text` processor over the one returned here, so a change to
 * `processText` doesn't reach the HTML that it converts.
 */
export function createDomToModelOptions(
  preservedBlockClassNames?: readonly string[],
  preserveMailLayout = false,
): DomToModelOption {
  // The class test in `processDiv` and the format parsers below work from this one list, so they
  // agree on which names count.
  const names = usableClassNames(preservedBlockClassNames);
  const preserved =
    createPreservedBlockClassFormatOptions(names).domToModelOptions.additionalFormatParsers;
  // Gives a list of one or none, which can be spread between other parsers or stand alone, as for
  // images.
  const inLayout = <T>(parser: T) => (preserveMailLayout ? [parser] : []);

  // The first match wins, so the order matters: a div that has both a preserved class and a
  // background image becomes a lasting container and never gets to the image test.
  const processDiv: ElementProcessor<HTMLDivElement> = (group, element, context) => {
    // One matching class is enough, and it counts in both modes. The tests for layout are made
    // only when the flag is set.
    const isPreserved = names.some((name) => element.classList.contains(name));
    if (preserveMailLayout && isTransparentParagraph(element)) {
      processTransparentParagraph(group, element, context);
    } else if (preserveMailLayout && isSpacer(element)) {
      processSpacer(group, element, context);
    } else if (isPreserved || (preserveMailLayout && isLayoutBox(element))) {
      processAsLastingContainer(group, element, context);
    } else if (hasBackgroundImage(element)) {
      // `parseBackgroundImage` is registered for containers, tables and cells, but not for plain
      // blocks. The div therefore has to become a container for its image to be read.
      processAsFormatContainer(group, element, context);
    } else {
      processTableScrollContainer(group, element, context);
    }
  };

  // The test for an inline box comes first. Any other span, and in the plain mode all of them,
  // goes to the processor for mentions.
  const processSpan: ElementProcessor<HTMLElement> = (group, element, context) => {
    const process = preserveMailLayout && isInlineBox(element) ? processInlineBox : undefined;
    (process ?? processMentionCandidate)(group, element, context);
  };

  // Later entries replace earlier ones of the same tag, so those for the layout come last; a false
  // flag spreads to nothing. The additional parsers run behind the core's own, which `parseCenter`
  // relies on: it deletes an alignment that has already been parsed.
  return {
    processorOverride: {
      ...mailElementProcessors,
      child: processChildren,
      '#text': processText,
      center: processAsLastingContainer,
      div: processDiv,
      // The core keeps only one with margins of its own, but a quoted mail has none.
      blockquote: processAsFormatContainer,
      table: processTableWithScrollContainer,
      li: processListItemWithModelElement,
      input: processMentionCandidate,
      span: processSpan,
      ...(preserveMailLayout && {
        a: processLayoutAnchor,
        p: processParagraphElement,
        section: processBodyPart,
      }),
    },
    formatParserOverride: { border: parseImportedBorder, borderColor: parseImportedBorderColor },
    additionalFormatParsers: {
      block: [parseCenter],
      container: [
        ...(preserved?.container ?? []),
        parseBackgroundImage,
        parsePreBorderBox,
        parseUnfoldedQuote,
        ...inLayout(parseBox),
      ],
      table: [...(preserved?.table ?? []), parseBackgroundImage, ...inLayout(parseTableLayout)],
      tableBorder: [tableCellSpacingParser],
      tableRow: [parseTableRowBackground],
      tableCell: [
        ...(preserved?.tableCell ?? []),
        parseBackgroundImage,
        ...inLayout(parseCellLayout),
      ],
      divider: [parseDividerAlignment],
      image: inLayout(parseImagePosition),
      link: [parseLinkColor],
      segment: [parseTextStyle, ...inLayout(parseInline)],
      segmentOnBlock: [parseTextStyle],
      segmentOnTableCell: [parseTextStyle],
    },
  };
}

/**
 * Takes the handler from the core's defaults. The one in `context.modelHandlers` is the override
 * below, which would call itself without end.
 */
const renderGroupByCore: ContentModelHandler<ContentModelBlockGroup> = (
  doc,
  parent,
  group,
  context,
) => context.defaultModelHandlers.blockGroupChildren(doc, parent, group, context);

/**
 * An applier has to be registered for the same kind of element as the parser whose entry it
 * writes. The row is an example: `parseTableRowBackground` fills the entry that
 * `applyBackgroundImage` writes there.
 */
export function createModelToDomOptions(
  preservedBlockClassNames?: readonly string[],
  preserveMailLayout = false,
): ModelToDomOption {
  const { modelToDomOptions } = createPreservedBlockClassFormatOptions(preservedBlockClassNames);
  const preserved = modelToDomOptions.additionalFormatAppliers;
  const inLayout = <T>(applier: T) => (preserveMailLayout ? [applier] : []);
  // The choice between the two renderers is made once per options object, and lists are separated
  // in both modes.
  const renderGroup = separateLists(preserveMailLayout ? renderBlocks : renderGroupByCore);

  // The core leaves out quote styles that equal these defaults. For the side margins
  // `applyQuoteMargins` fills the gap: a quote without `marginLeft` still gets 0px.
  return {
    defaultContentModelFormatOverride: {
      blockquote: {
        marginTop: '1em',
        marginBottom: '1em',
        marginLeft: '0px',
        marginRight: '0px',
        borderLeft: '0',
        paddingLeft: '0px',
      },
    },
    additionalFormatAppliers: {
      container: [
        ...(preserved?.container ?? []),
        applyBackgroundImage,
        applyPreBorderBox,
        applyQuoteMargins,
        applyUnfoldedQuote,
        ...inLayout(applyBox),
      ],
      table: [...(preserved?.table ?? []), applyBackgroundImage, ...inLayout(applyTableLayout)],
      tableBorder: [applyTableCellSpacing],
      tableRow: [applyBackgroundImage],
      tableCell: [
        ...(preserved?.tableCell ?? []),
        applyBackgroundImage,
        ...inLayout(applyCellLayout),
      ],
      divider: inLayout(applyBox),
      image: inLayout(applyImagePosition),
      segmentOnBlock: [applyTextStyle],
      styleBasedSegment: [applyTextStyle, ...inLayout(applyInline)],
    },
    modelHandlerOverride: {
      block: renderBlock,
      listItem: renderListItemWithModelElement,
      table: renderTableWithScrollContainer,
      // Runs for nested groups as well as for the body. Joining changes the model and so has to
      // come before rendering, or the elements would show paragraphs that the model no longer has.
      // `keepTextNodes` must enclose the rendering, since it compares the text nodes from before
      // and after.
      blockGroupChildren(doc, parent, group, context) {
        joinBareParagraphs(group);
        keepTextNodes(parent, group, context, () => renderGroup(doc, parent, group, context));
      },
      ...(preserveMailLayout && {
        paragraph: renderLayoutParagraph,
        formatContainer: renderLayoutContainer,
      }),
    },
  };
}
