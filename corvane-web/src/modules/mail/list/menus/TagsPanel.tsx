/*
 * Shows a tag picker and turns its changes into commands that add or remove tags. The given
 * selection is only the starting point: the panel keeps its own copy, updates it before the
 * command has finished and restores the former one on failure.
 */
import { CorVaneInputMenuPanel } from 'corvane-component';
import { useState } from 'react';
import type { getTagSelection, MailMenuActions } from '../../commands/index.ts';
import { MailToolbarTagSelect } from '../../shared/tagSelect/index.ts';

type TagSelection = ReturnType<typeof getTagSelection>;

/** The tag picker of an open menu, whose entries don't follow the list. */
export function TagsPanel({
  actions: { addTag, removeTag },
  closesMenu,
  ...initial
}: {
  actions: Pick<MailMenuActions, 'addTag' | 'removeTag'>;
  tagSelection: TagSelection;
  closesMenu: boolean;
}) {
  const [selection, setSelection] = useState(initial.tagSelection);

  async function change(tagIds: readonly string[]) {
    const { selectedTagIds, indeterminateTagIds } = selection;
    // With a and b selected, picking a, b and c adds c, and picking only a removes b. A partly set
    // tag counts as not selected, so ticking it adds it.
    const addTagIdList = tagIds.filter((id) => !selectedTagIds.includes(id));
    const deleteTagIdList = selectedTagIds.filter((id) => !tagIds.includes(id));
    setSelection({
      selectedTagIds: [...tagIds],
      indeterminateTagIds: indeterminateTagIds.filter((id) => !tagIds.includes(id)),
    });
    const result = await (addTagIdList.length > 0
      ? addTag.action?.({ addTagIdList })
      : removeTag.action?.({ deleteTagIdList }));
    // A command without an `action` gives no result and counts as failed.
    if (!result?.isSuccess) setSelection(selection);
  }

  return (
    <CorVaneInputMenuPanel>
      <MailToolbarTagSelect
        {...selection}
        elevated={false}
        closesMenu={closesMenu}
        onSelect={(ids) => void change(ids)}
      />
    </CorVaneInputMenuPanel>
  );
}
