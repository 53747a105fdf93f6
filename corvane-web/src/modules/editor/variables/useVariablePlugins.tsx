/*
 * Ties the variable plugin to React. The plugin is created at mount and reads the newest context
 * through a getter, while an effect rescans the body when the editor or the names change and
 * follows the selection. The `variable` state holds the empty `${}` around the caret and so
 * decides whether the panel shows. A choice in the panel goes through `select`, which rewrites the
 * text and scans again to wrap it.
 */
import { useEffect, useState } from 'react';
import {
  addSegment,
  ChangeSource,
  createContentModelDocument,
  createText,
  mergeModel,
} from 'roosterjs-content-model-dom';
import { useLatest } from '#web/hooks/useLatest.ts';
import type { EditorInstance } from '../types.ts';
import { VariablePanel } from './VariablePanel.tsx';
import {
  type EmptyVariable,
  findEmptyVariable,
  replaceEmptyVariableWithVariable,
} from './variableCaret.ts';
import { createVariablePlugin, type VariableContext } from './variablePlugin.ts';
import { formatVariable } from './variableSyntax.ts';

/** Shows known variables as units, and offers their names while the caret is in an empty one. */
export function useVariablePlugins(
  instance: EditorInstance | undefined,
  context?: VariableContext,
) {
  const latestContext = useLatest(context);
  const [{ plugin, scan }] = useState(() => createVariablePlugin(() => latestContext.current));
  const [variable, setVariable] = useState<EmptyVariable>();
  // Compares the names by content, so a new array with the same names neither rescans nor
  // registers the listeners anew. A context without names gives "[]", which still counts as
  // present below.
  const namesKey = context && JSON.stringify(context.names ?? []);

  useEffect(() => {
    if (!instance) return;
    // Stands before the check of `namesKey`, because the plugin must also learn that the context
    // has gone.
    scan();
    if (!namesKey) return;
    const { root } = instance;
    const follow = () =>
      setVariable(
        root.matches(':focus') ? findEmptyVariable(root.ownerDocument.getSelection()) : undefined,
      );
    const listening = new AbortController();
    const { signal } = listening;
    root.ownerDocument.addEventListener('selectionchange', follow, { signal });
    root.addEventListener('input', follow, { signal });
    root.addEventListener('blur', follow, { signal });
    return () => listening.abort();
  }, [instance, namesKey, scan]);

  function insertEmptyVariable() {
    if (!instance) return;
    const { editor } = instance;
    editor.focus();
    editor.formatContentModel(
      (model, formatContext) => {
        const inserted = createContentModelDocument();
        addSegment(inserted, createText(formatVariable('')));
        return mergeModel(model, inserted, formatContext, { mergeFormat: 'mergeAll' }) !== null;
      },
      { apiName: 'insertVariable' },
    );
    // The caret is behind the inserted `${}`; one character back puts it between the braces, where
    // `findEmptyVariable` looks for it.
    editor.getDocument().getSelection()?.modify('move', 'backward', 'character');
  }

  function select(name: string) {
    const selection = instance?.root.ownerDocument.getSelection() ?? null;
    // Reads the live selection instead of the `variable` state, so the offsets fit the text as it
    // is now. If the caret has left the braces, nothing is replaced.
    const target = findEmptyVariable(selection);
    if (!instance || !selection || !target) return;
    // The replacement goes past the content model and `scan` takes no snapshot, so the two
    // snapshots here are what makes the choice undoable.
    instance.editor.takeSnapshot();
    replaceEmptyVariableWithVariable(target, name, selection);
    instance.editor.triggerEvent('contentChanged', { source: ChangeSource.InsertEntity });
    scan();
    instance.editor.takeSnapshot();
    setVariable(undefined);
  }

  const names = context?.names;
  const panel = instance && variable && names && names.length > 0 && (
    <VariablePanel root={instance.root} variable={variable} names={names} select={select} />
  );
  return { plugin, panel, insertEmptyVariable };
}
