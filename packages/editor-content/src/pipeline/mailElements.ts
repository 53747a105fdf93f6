/*
 * Reads elements and text styles of mails that need more than the core's own processing. Block
 * elements get their usual look as inline styles and then pass through the core's div processor,
 * while inline elements become text formats. Formats for the content of an element are put on the
 * context while its children are processed, and the former ones are restored afterwards, even
 * after an error. Styles without a core format are kept as declaration text, which
 * `applyTextStyle` writes back for text.
 */
import { isBlockElement, parseFormat } from 'roosterjs-content-model-dom';
import type {
  ContentModelHyperLinkFormat,
  ContentModelSegmentFormat,
  DomToModelContext,
  ElementProcessor,
} from 'roosterjs-content-model-types';
import { boxProperties, marginProperties } from '../layout/layoutBoxes.ts';
import { readStyles, withLightColors, writeStyles } from './inlineStyles.ts';
import { asMailFormat } from './mailFormat.ts';

/** The core would render these as they are, but without the text format around them. */
const blockStyles: Record<string, Record<string, string>> = {
  address: { 'font-style': 'italic' },
  fieldset: { border: '2px groove #c0c0c0', padding: '0.35em 0.75em 0.625em', margin: '0 2px' },
  figure: { margin: '1em 40px' },
  ...Object.fromEntries(
    ['article', 'aside', 'figcaption', 'footer', 'header', 'main', 'nav'].map((tag) => [tag, {}]),
  ),
  legend: { display: 'block' },
};

/**
 * Several tags share these two objects, so a format must be copied before it is changed.
 */
const monospace = { fontFamily: 'monospace' };
const italic = { italic: true };
/**
 * A tag with an empty format is listed too, because the keys of this record decide which tags get
 * `processInlineElement`.
 */
const inlineFormats: Record<string, ContentModelSegmentFormat> = {
  tt: monospace,
  kbd: monospace,
  samp: monospace,
  cite: italic,
  dfn: italic,
  var: italic,
  ins: { underline: true },
  mark: { backgroundColor: '#ffff00' },
  ...Object.fromEntries(['abbr', 'acronym', 'bdi', 'nobr', 'q', 'time'].map((tag) => [tag, {}])),
};
/**
 * Factors on the size of the surrounding text. They cancel out: `small` within `big` takes 16px to
 * 19.2px and back to 16px.
 */
const relativeSizes: Record<string, number> = { big: 1.2, small: 1 / 1.2 };

const usualFontSize = '16px';

/** The colour of text in a link is the link's own: it would otherwise get the usual one of links. */
function processInLink(element: HTMLElement, context: DomToModelContext, process: () => void) {
  const { link } = context;
  if (link.format.href) {
    // The copy keeps the element's colour from the rest of the link.
    const format = { ...link.format };
    parseFormat(element, context.formatParsers.segmentUnderLink, format, context);
    context.link = { ...link, format };
  }
  try {
    process();
  } finally {
    context.link = link;
  }
}

function processInline(
  element: HTMLElement,
  context: DomToModelContext,
  format: ContentModelSegmentFormat,
  processChildren: () => void,
): void {
  const { segmentFormat } = context;
  // The element's own styles are parsed over the format of its tag, so a `mark` with a red
  // background stays red.
  context.segmentFormat = { ...segmentFormat, ...format };
  try {
    parseFormat(element, context.formatParsers.segment, context.segmentFormat, context);
    processInLink(element, context, processChildren);
  } finally {
    context.segmentFormat = segmentFormat;
  }
}

const processInlineElement: ElementProcessor<HTMLElement> = (group, element, context) => {
  const tag = element.localName;
  const { fontSize = context.defaultFormat?.fontSize ?? usualFontSize } = context.segmentFormat;
  // A font size in the element's own style wins over the factor.
  const scale = element.style.fontSize ? undefined : relativeSizes[tag];
  // A size in another unit, such as `1em`, doesn't match, and the text then keeps the size around
  // it.
  const size = /^([\d.]+)(px|pt)$/.exec(fontSize);
  // Rounded to two decimals, and the plus sign drops trailing zeros: `small` makes 13.33px of
  // 16px, and 10pt of 12pt.
  const scaled = scale &&
    size && { fontSize: `${+(Number(size[1]) * scale).toFixed(2)}${size[2]}` };
  processInline(element, context, scaled || { ...inlineFormats[tag] }, () =>
    context.elementProcessors.child(group, element, context),
  );
};

/** The editor never renders such an element, so this one may change. */
const processBlockElement: ElementProcessor<HTMLElement> = (group, element, context) => {
  // A declaration of the mail wins: a `figure` with `margin: 0` keeps it, and one without a margin
  // gets `1em 40px`.
  for (const [property, value] of Object.entries(blockStyles[element.localName] ?? {})) {
    if (!element.style.getPropertyValue(property)) element.style.setProperty(property, value);
  }
  // This is the core's div processor, not the override for `div`, so the tests made there don't
  // apply to these elements.
  context.defaultElementProcessors.div?.(group, element as HTMLDivElement, context);
};

/** The core takes "+2" for 2. */
const processFont: ElementProcessor<HTMLFontElement> = (group, element, context) => {
  const { size } = element;
  // Relative sizes count from 3 and are kept within 1 to 7: "+2" becomes 5, "-4" becomes 1 and
  // "+6" becomes 7. A size without a sign stays.
  if (/^[+-]\d/.test(size)) element.size = String(Math.min(Math.max(3 + Number(size), 1), 7));
  processInLink(element, context, () =>
    context.defaultElementProcessors.font?.(group, element, context),
  );
};

/**
 * A tag added to one of the records above gets its processor here without further registration.
 */
export const mailElementProcessors = {
  font: processFont,
  ...Object.fromEntries(Object.keys(blockStyles).map((tag) => [tag, processBlockElement])),
  ...Object.fromEntries(
    [...Object.keys(inlineFormats), ...Object.keys(relativeSizes)].map((tag) => [
      tag,
      processInlineElement,
    ]),
  ),
};

/**
 * Padding and border are read side by side, as a shorthand reads as empty when its sides differ.
 */
const inlineBoxProperties = [
  ...boxProperties,
  ...marginProperties,
  ...['top', 'right', 'bottom', 'left'].flatMap((side) => [`padding-${side}`, `border-${side}`]),
  ...['background-color', 'background-image'],
];

/** A button or label within a line, which the core would make a block of its own. */
export function isInlineBox(element: HTMLElement): boolean {
  // Pictures and line breaks are exempt from the test for block elements. Any other block inside,
  // at whatever depth, rules the element out.
  return (
    element.style.display === 'inline-block' &&
    ![...element.querySelectorAll<HTMLElement>('*')].some(
      (child) => child.tagName !== 'IMG' && child.tagName !== 'BR' && isBlockElement(child),
    )
  );
}

export const processInlineBox: ElementProcessor<HTMLElement> = (group, element, context) => {
  const mailInlineStyle = readStyles(element, inlineBoxProperties);
  processInline(element, context, {}, () => {
    // Set on the copy that `processInline` has made, so the text behind the box doesn't get its
    // style.
    asMailFormat(context.segmentFormat).mailInlineStyle = mailInlineStyle;
    // The box style already has the element's background, which the text within would otherwise
    // carry as well.
    delete context.segmentFormat.backgroundColor;
    context.elementProcessors.child(group, element, context);
  });
};

/** The core would give its usual blue to a link that has the colour of the text around it. */
export function parseLinkColor(format: ContentModelHyperLinkFormat, element: HTMLElement): void {
  if (element.style.color !== 'inherit') return;
  let color: string | null | undefined;
  // The nearest ancestor with a colour decides, and its style goes before its `color` attribute.
  // One that says `inherit` is passed over, and black is left if none is found.
  for (let owner = element.parentElement; owner && !color; owner = owner.parentElement) {
    color = withLightColors(owner.style.color) || owner.getAttribute('color');
    if (color === 'inherit') color = undefined;
  }
  format.textColor = color || '#000000';
}

const textProperties = ['text-transform', 'word-spacing', 'font-variant-caps', 'text-shadow'];

/** Formats of text that the core doesn't know. They are inherited like its own. */
export function parseTextStyle(format: object, element: HTMLElement): void {
  const mailFormat = asMailFormat(format);
  // A usual value is kept if the property is inherited, since it then undoes something, as `none`
  // does within uppercase text.
  const { mailTextStyle: inherited = '' } = mailFormat;
  // Copied text names every property, most of them with the usual value.
  const declared = textProperties.filter(
    (property) =>
      inherited.includes(property) ||
      !/^(?:none|normal|0px|)$/.test(element.style.getPropertyValue(property)),
  );
  const style = declared.length > 0 && readStyles(element, declared);
  // The element's declarations go last, where they override inherited ones of the same property.
  if (style) mailFormat.mailTextStyle = inherited + style;
}

export function applyTextStyle(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailTextStyle);
}
