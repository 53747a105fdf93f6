/*
 * Follows the caret of the classic editor and shows a panel of names while it is in an empty
 * variable. Selection, input and blur events set the variable in state, the state opens or closes
 * the panel, and a chosen name replaces the empty variable as an edit of the session. Known
 * variables are detected again after that, and when the session or the names change.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '#web/hooks/useLatest.ts';
import { VariablePanel } from '../variables/VariablePanel.tsx';
import {
  type EmptyVariable,
  findEmptyVariable,
  replaceEmptyVariableWithVariable,
} from '../variables/variableCaret.ts';
import type { VariableContext } from '../variables/variablePlugin.ts';
import { formatVariable } from '../variables/variableSyntax.ts';
import type { ClassicSession } from './createClassicSession.ts';
import { toPageAnchor } from './toPageAnchor.ts';
import { createVariableDetection } from './VariableDetection.ts';

/** Shows known variables as units, and offers their names while the caret is in an empty one. */
export function useVariableDetectionPlugin(
  session: ClassicSession | undefined,
  context?: VariableContext,
) {
  const latestContext = useLatest(context);
  const [{ plugin, detect }] = useState(() => createVariableDetection(() => latestContext.current));
  const [variable, setVariable] = useState<EmptyVariable>();
  const names = context?.names ?? [];
  // The names as a string, so that an equal list in a new array doesn't set up the effect again.
  // Without a context it is undefined and nothing listens.
  const namesKey = context && JSON.stringify(names);

  useEffect(() => {
    if (!session) return;
    // Runs even without names, before the early return.
    detect();
    if (!namesKey) return;
    const body = session.editor.getBody();
    const follow = () =>
      setVariable(
        body.matches(':focus') ? findEmptyVariable(body.ownerDocument.getSelection()) : undefined,
      );
    const listening = new AbortController();
    const { signal } = listening;
    body.ownerDocument.addEventListener('selectionchange', follow, { signal });
    body.addEventListener('input', follow, { signal });
    body.addEventListener('blur', follow, { signal });
    return () => listening.abort();
  }, [session, namesKey, detect]);

  function insertEmptyVariable() {
    if (!session) return;
    const { editor } = session;
    editor.focus();
    editor.execCommand('inserthtml', formatVariable(''));
    editor.selection.getNative()?.modify('move', 'backward', 'character');
  }

  function select(name: string) {
    const selection = session?.editor.selection.getNative() ?? null;
    // Looked up anew, since the caret may have moved since the state was set.
    const target = findEmptyVariable(selection);
    if (!session || !selection || !target) return;
    session.edit(() => replaceEmptyVariableWithVariable(target, name, selection));
    detect();
    setVariable(undefined);
  }

  const panel = session && variable && names.length > 0 && (
    <VariablePanel
      root={session.editor.getBody()}
      variable={variable}
      names={names}
      select={select}
      toAnchor={(range) => toPageAnchor(range, session.editor.getIframe())}
    />
  );
  return { plugin, panel, insertEmptyVariable };
}
