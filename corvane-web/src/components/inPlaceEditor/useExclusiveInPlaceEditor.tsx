import type { EitherResult } from 'corvane-err-utils';
import { useRef, useState } from 'react';
import { InPlaceEditor, type InPlaceEditorProps } from './InPlaceEditor.tsx';

interface Edit extends Pick<InPlaceEditorProps, 'selectedLength'> {
  /** Tells this edit from every other one, also of the same item. */
  number: number;
  id: string;
  value: string;
  disabled: boolean;
}

export interface ExclusiveInPlaceEditorOptions
  extends Pick<InPlaceEditorProps, 'maxLength' | 'size'> {
  /** Saves the text, and tells the user when that fails. */
  onSubmit: (submission: { id: string; value: string }) => Promise<EitherResult<unknown, unknown>>;
}

/**
 * Lets a tree or list edit one item's name in place at a time: render `editorNode` instead of the
 * name where the item's id equals `activeId`.
 */
export function useExclusiveInPlaceEditor({
  onSubmit,
  maxLength,
  size,
}: ExclusiveInPlaceEditorOptions) {
  const [edit, setEdit] = useState<Edit>();
  const startedEdits = useRef(0);

  const startEdit = ({
    defaultValue,
    ...item
  }: Pick<Edit, 'id' | 'selectedLength'> & { defaultValue: string }) => {
    startedEdits.current += 1;
    setEdit({ ...item, number: startedEdits.current, value: defaultValue, disabled: false });
  };

  const submit = async () => {
    if (!edit || edit.disabled) return;
    const { number, id, value } = edit;
    setEdit({ ...edit, disabled: true });
    let isSaved = false;
    try {
      isSaved = (await onSubmit({ id, value })).isOk();
    } finally {
      // By now another item may be in the editor: a response counts only for the edit that sent the
      // request.
      setEdit((current) => {
        if (current?.number !== number) return current;
        return isSaved ? undefined : { ...current, disabled: false };
      });
    }
  };

  return {
    activeId: edit?.id,
    startEdit,
    editorNode: edit && (
      <InPlaceEditor
        key={edit.number}
        value={edit.value}
        selectedLength={edit.selectedLength}
        size={size}
        maxLength={maxLength}
        disabled={edit.disabled}
        onChange={(value) => setEdit({ ...edit, value })}
        onCancel={() => setEdit(undefined)}
        onSubmit={submit}
      />
    ),
  };
}
