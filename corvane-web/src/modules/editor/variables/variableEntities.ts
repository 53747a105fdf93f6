/*
 * Converts between variables as text and variables as entities in the content model. A scan visits
 * each paragraph, splits its text segments around the known names and turns entities with unknown
 * names back into text, while it collects the names of both kinds. The way out works on DOM
 * instead: `unwrapVariables` replaces the marked wrappers with their text.
 */
import { visitParagraphs } from 'editor-content';
import { createEntity, createText, mutateBlock } from 'roosterjs-content-model-dom';
import type {
  ContentModelSegment,
  ContentModelText,
  ReadonlyContentModelDocument,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import {
  formatVariable,
  getMatchedAllVariables,
  VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME,
} from './variableSyntax.ts';

function createVariableEntity(doc: Document, name: string, source: ContentModelText) {
  const wrapper = doc.createElement('span');
  wrapper.dataset.templateVariable = name;
  wrapper.textContent = formatVariable(name);
  const entity = createEntity(wrapper, true, source.format);
  entity.entityFormat.isFakeEntity = true;
  // Carries the selection over, so a variable that was selected as text stays selected as an
  // entity.
  entity.isSelected = source.isSelected;
  return entity;
}

function readVariableName(segment: ReadonlyContentModelSegment): string | undefined {
  if (segment.segmentType !== 'Entity') return undefined;
  const { dataset, classList, textContent } = segment.wrapper;
  const isImported = classList.contains(VARIABLE_IMPORTED_LINEHEIGHT_CLASSNAME);
  // An imported wrapper has its name in the text, one from `createVariableEntity` in the data
  // attribute. An entity with neither gives undefined, and the scan leaves it alone.
  return isImported ? getMatchedAllVariables(textContent)[0]?.name : dataset.templateVariable;
}

/** A variable leaves the editor as its plain text. */
export function unwrapVariables(root: HTMLElement): void {
  // `querySelectorAll` returns a static list, so replacing its elements during the loop skips
  // none.
  for (const wrapper of root.querySelectorAll('[data-template-variable]')) {
    wrapper.replaceWith(wrapper.textContent);
  }
}

/**
 * With `a` known and `b` not, "x ${a} ${b}" becomes the text "x ", an entity and the text " ${b}".
 * `position` moves only past wrapped variables, so a skipped one stays part of the next piece of
 * text. Both names end up in `detectedNames`.
 */
export function splitTextSegmentAroundVariables(
  segment: ContentModelText,
  highlightable: ReadonlySet<string> | undefined,
  doc: Document,
  detectedNames: Set<string>,
): { segments: ContentModelSegment[]; changed: boolean } {
  const segments: ContentModelSegment[] = [];
  let position = 0;
  const addText = (end?: number) => {
    const text = segment.text.slice(position, end);
    // Each piece gets its own copy of the format and the selection mark, so a later change to one
    // doesn't reach the others.
    if (text) segments.push({ ...structuredClone(segment), text });
  };
  for (const { index, text, name } of getMatchedAllVariables(segment.text)) {
    detectedNames.add(name);
    // An entity can't carry a link, which would be lost.
    if (!highlightable?.has(name) || segment.link) continue;
    addText(index);
    segments.push(createVariableEntity(doc, name, segment));
    position = index + text.length;
  }
  // A wrapped variable is at least four characters long, so a position of 0 means that none was
  // wrapped.
  if (position === 0) return { segments: [segment], changed: false };
  addText();
  return { segments, changed: true };
}

/** Turns known variables into indivisible units, and those no longer known back into text. */
export function scanAndWrapVariablesInModel(
  model: ReadonlyContentModelDocument,
  { highlightableVariables, doc }: { highlightableVariables?: readonly string[]; doc: Document },
): { modified: boolean; detectedNames: string[] } {
  const highlightable = new Set(highlightableVariables);
  const detected = new Set<string>();
  let modified = false;

  function replace(segment: ReadonlyContentModelSegment): ContentModelSegment[] | undefined {
    if (segment.segmentType === 'Text') {
      const split = splitTextSegmentAroundVariables(
        segment as ContentModelText,
        highlightable,
        doc,
        detected,
      );
      return split.changed ? split.segments : undefined;
    }
    const name = readVariableName(segment);
    if (name === undefined) return undefined;
    detected.add(name);
    return highlightable.has(name) ? undefined : [createText(formatVariable(name), segment.format)];
  }

  visitParagraphs(model, (readonlyParagraph) => {
    const replacements = readonlyParagraph.segments.map(replace);
    if (!replacements.some(Boolean)) return;
    // Only a paragraph with a replacement gets here, since `mutateBlock` drops the cached element
    // and the paragraph has to be rendered again. The segments still have the order in which
    // `replacements` was built, so the index pairs them.
    const paragraph = mutateBlock(readonlyParagraph);
    paragraph.segments = paragraph.segments.flatMap(
      (segment, index) => replacements[index] ?? [segment],
    );
    modified = true;
  });
  return { modified, detectedNames: [...detected] };
}
