import {
  addSegment,
  createContentModelDocument,
  createEntity,
  createText,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelDocument,
  ContentModelEntity,
  ElementProcessor,
} from 'roosterjs-content-model-types';

export const MAIL_MENTION_CLASS_NAME = '__tervix_at_block_';

export interface MailMention {
  /** The class that marks the element: the mention class, possibly with a suffix. */
  marker: string;
  value: string;
  email: string;
}

export function resolveMailMention(element: Element): MailMention | undefined {
  if (element.tagName !== 'SPAN' && element.tagName !== 'INPUT') return undefined;
  if (!element.className) return undefined;
  const marker = [...element.classList].find((name) => name.startsWith(MAIL_MENTION_CLASS_NAME));
  if (!marker) return undefined;
  const value = element.getAttribute('value') ?? element.textContent;
  const email = element.getAttribute('title')?.trim();
  return value.length > 1 && email ? { marker, value, email } : undefined;
}

export function createMailMention(
  doc: Document,
  tagName: string,
  value: string,
  email: string,
  marker = MAIL_MENTION_CLASS_NAME,
): ContentModelEntity {
  const isInput = tagName.toLowerCase() === 'input';
  const wrapper = doc.createElement(isInput ? 'input' : 'span');
  if (isInput) {
    wrapper.setAttribute('type', 'button');
    wrapper.setAttribute('value', value);
    wrapper.style.cssText =
      'font-family: inherit; font-size: inherit; border: none; margin: 0 2px 0 0; background-color: transparent';
  } else {
    wrapper.textContent = value;
  }
  wrapper.className = marker;
  wrapper.title = email;
  wrapper.style.cursor = 'pointer';

  // A button is indivisible by itself; read-only would frame it with zero-width delimiters.
  const entity = createEntity(wrapper, !isInput);
  entity.entityFormat.isFakeEntity = true;
  return entity;
}

/** One mention followed by its separator. */
export function createMailMentionModel(
  doc: Document,
  name: string,
  email: string,
  color: string,
): ContentModelDocument {
  const text = name || email;
  const mention = createMailMention(doc, 'input', text.startsWith('@') ? text : `@${text}`, email);
  mention.wrapper.style.color = color;
  const model = createContentModelDocument();
  addSegment(model, mention);
  addSegment(model, createText('\u00a0'));
  return model;
}

/** Reads a `span` or `input`: a mention becomes one entity, anything else is left to the core. */
export const processMentionCandidate: ElementProcessor<HTMLElement> = (group, element, context) => {
  const mention = resolveMailMention(element);
  if (!mention) {
    const process =
      element.tagName === 'SPAN'
        ? context.defaultElementProcessors.span
        : context.elementProcessors['*'];
    process?.(group, element, context);
  } else if (context.allowCacheElement) {
    context.defaultElementProcessors.entity(group, element, context);
  } else {
    // Loaded or pasted: rebuilt from its values, so that none of its other attributes get in.
    const { value, email, marker } = mention;
    const entity = createMailMention(element.ownerDocument, element.tagName, value, email, marker);
    entity.wrapper.style.color = element.style.color;
    entity.format = { ...context.segmentFormat };
    addSegment(group, entity, context.blockFormat);
  }
};
