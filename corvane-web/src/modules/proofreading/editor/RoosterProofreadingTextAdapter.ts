/*
 * Carries text from the editor's content model to proofreading, and corrections back. A reading
 * collects the text blocks, keeps them in latestTextBlocks and builds the text index from them. A
 * write collects afresh, checks the patches against those blocks, changes the model and then
 * stores the blocks of the changed model. The lookups by text node search the stored blocks
 * without a new reading, so they know only the state after the latest reading or successful write.
 */
import { ChangeSource } from 'roosterjs-content-model-dom';
import type { IEditor, ReadonlyContentModelDocument } from 'roosterjs-content-model-types';
import type { EditorProofreadingIssueCandidate } from '../engine/types.ts';
import type {
  EditorProofreadingApplyAdapter,
  EditorProofreadingReplacePatchesResult,
  EditorProofreadingReplaceResult,
  EditorProofreadingTextIndex,
  EditorProofreadingTextPatch,
  EditorProofreadingTextPatchRecord,
} from '../runtime/types.ts';
import type { RoosterTextBlock } from './contentBlocks.ts';
import { createRoosterTextBlockCollector } from './createRoosterTextBlockCollector.ts';
import { getAnchorNodes } from './domOwners.ts';
import { resolveRoosterLiveTextUnit } from './liveText.ts';
import {
  type PatchPlacement,
  validatePatchPlacementInRoosterSnapshot,
  writePlacement,
} from './textReplacement.ts';
import type { EditorProofreadingLiveTextInput, EditorProofreadingLiveTextUnit } from './types.ts';

export function createEditorTextIndexFromBlocks(
  textBlocks: readonly RoosterTextBlock[],
): EditorProofreadingTextIndex {
  // Only a single offset in all blocks together counts as the caret. With two, say 3 and 7, others
  // isn't empty and the index gets no selection.
  const [caret, ...others] = textBlocks.flatMap(({ blockId, textMap }) =>
    textMap.selectionOffsets.map((offset) => ({ blockId, offset })),
  );
  let above = '';
  return {
    blocks: textBlocks.map(({ blockId, kind, text, blockHash, protectedRanges }) => {
      // Uses the nearest text above, before this block replaces it. After 'Hello,' and an empty
      // paragraph, above is still 'Hello,', so the paragraph that follows continues the sentence.
      const continuesSentence = above.endsWith(',');
      above = text.trimEnd() || above;
      return { blockId, kind, text, continuesSentence, hash: blockHash, protectedRanges };
    }),
    ...(caret && others.length === 0 && { selection: caret }),
  };
}

function toTextPatch({
  id,
  type,
  anchor,
  correction,
}: EditorProofreadingIssueCandidate): EditorProofreadingTextPatch {
  return { candidateId: id, type, anchor, correction };
}

/** Reads the text of one editor, and writes corrections into it. */
export class RoosterProofreadingTextAdapter implements EditorProofreadingApplyAdapter {
  /** As of the latest reading. */
  latestTextBlocks: readonly RoosterTextBlock[] = [];
  readonly #editor: IEditor;
  readonly #root: HTMLElement;
  readonly #signatureClassName: string | undefined;
  readonly #collector;

  constructor(editor: IEditor, root: HTMLElement, signatureClassName?: string) {
    this.#editor = editor;
    this.#root = root;
    this.#signatureClassName = signatureClassName;
    this.#collector = createRoosterTextBlockCollector(root, {
      semanticBlockClassNames: signatureClassName ? { signature: signatureClassName } : {},
    });
  }

  /** Reads the whole content, which takes some milliseconds in a long mail. */
  getTextIndex(): EditorProofreadingTextIndex {
    // A disposed editor, or one in shadow edit, isn't read; the index then comes from the blocks
    // of the last reading.
    if (!this.#editor.isDisposed() && !this.#editor.isInShadowEdit()) {
      this.#editor.formatContentModel((model) => {
        this.latestTextBlocks = this.#collector.collect(model);
        // False tells the editor that the model is unchanged, so a reading neither rewrites the
        // page nor adds an undo step.
        return false;
      });
    }
    return createEditorTextIndexFromBlocks(this.latestTextBlocks);
  }

  replaceText(candidate: EditorProofreadingIssueCandidate): EditorProofreadingReplaceResult {
    const { records, ...result } = this.replaceTextPatches([toTextPatch(candidate)]);
    return result;
  }

  /** Writes what still fits, as one change that one undo takes back. */
  replaceTextPatches(
    patches: readonly EditorProofreadingTextPatch[],
  ): EditorProofreadingReplacePatchesResult {
    const records: EditorProofreadingTextPatchRecord[] = [];
    let committedModel: ReadonlyContentModelDocument | undefined;
    this.#editor.formatContentModel(
      (model) => {
        // The patches stem from an earlier reading, so they are checked against the model as it is
        // now. One that no longer fits goes into records and doesn't hold back the others.
        const textBlocks = this.#collector.collect(model);
        const placements: PatchPlacement[] = [];
        for (const patch of patches) {
          const result = validatePatchPlacementInRoosterSnapshot(textBlocks, patch);
          if (result.status === 'validated') placements.push(result.placement);
          else records.push(result);
        }
        // From the end, so that no change moves the place of the next one.
        placements.sort((a, b) => b.rawRange.start - a.rawRange.start);
        for (const placement of placements) writePlacement(placement);
        // Carries the model out of the callback, and tells the code below whether anything was
        // written.
        if (placements.length > 0) committedModel = model;
        return placements.length > 0;
      },
      { changeSource: ChangeSource.Replace, apiName: 'proofreading' },
    );
    if (!committedModel) return { applied: false, records };
    // The written text has made the stored blocks stale. Collecting from the model at hand brings
    // them up to date without another reading of the editor.
    this.latestTextBlocks = this.#collector.collect(committedModel);
    const textIndex = createEditorTextIndexFromBlocks(this.latestTextBlocks);
    return { applied: true, textIndex, records };
  }

  /** Whether the latest reading has seen the paragraph of a text. */
  hasRead(textNode: Text): boolean {
    return this.#findBlocks(textNode).length > 0;
  }

  #findBlocks(textNode: Text): RoosterTextBlock[] {
    // A block without a DOM owner can't match. All matches are kept, since resolveLiveTextUnit has
    // to notice when there is more than one.
    return this.latestTextBlocks.filter(
      ({ domOwner }) =>
        domOwner && getAnchorNodes(domOwner).some((node) => node.contains(textNode)),
    );
  }

  resolveLiveTextUnit(
    input: EditorProofreadingLiveTextInput,
  ): EditorProofreadingLiveTextUnit | undefined {
    const [block, ...others] = this.#findBlocks(input.textNode);
    // With two matches it is unclear which paragraph the text belongs to, so there is no unit.
    // With none, the resolver is still called, and block is undefined.
    if (others.length > 0) return undefined;
    const root = this.#root;
    const signatureClassName = this.#signatureClassName;
    return resolveRoosterLiveTextUnit({ ...input, root, block, signatureClassName });
  }
}
