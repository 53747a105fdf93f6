import { convertPlainTextToHtml } from 'corvane-utils';
import {
  type MouseEvent,
  type ReactNode,
  type RefObject,
  Suspense,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from 'react';
import { styled } from 'styled-components';
import { SpinLoading } from '#web/components/index.ts';
import {
  composeIdAttribute,
  enterEditor,
  startTypeAhead,
  takeTypedAhead,
  whenTyped,
} from '#web/focus/index.ts';
import type { RichEditorHandle } from '#web/service/bodyEditor/index.ts';

const Place = styled.div`
  height: 100%;
  cursor: text;
`;

/** Stands in the place of an editor whose code is loading. A click there is meant for the text. */
export function EditorLoading({
  onEnter,
  children,
  ...marks
}: {
  onEnter: () => void;
  children?: ReactNode;
}) {
  function enter(event: MouseEvent) {
    if (event.button !== 0) return;
    // The focus goes to the text, not to the page.
    event.preventDefault();
    onEnter();
  }
  return (
    <Place {...marks} onMouseDown={enter}>
      {children}
    </Place>
  );
}

function ReadyListener({ onReady }: { onReady: () => void }) {
  const handleReady = useEffectEvent(onReady);
  useLayoutEffect(() => handleReady(), []);
  return null;
}

/**
 * Around an editor whose code may have to load. Who clicks into its place can type at once: the text is
 * kept for the editor.
 */
export function EditorSuspense({
  editorRef,
  onChange,
  onReady,
  children,
}: {
  editorRef: RefObject<RichEditorHandle | null>;
  /** Called with each key for the text, and when the editor gets it without its writer. */
  onChange: () => void;
  /** The editor has what was typed until now. A form saved before would lack it. */
  onReady: () => void;
  children: ReactNode;
}) {
  const [text] = useState(() => ({ composeId: crypto.randomUUID(), kept: '' }));
  useEffect(() => () => void takeTypedAhead(text), [text]);

  function enter(): void {
    const { kept } = text;
    text.kept = '';
    startTypeAhead(text, {
      text: kept,
      keepText(typed) {
        text.kept = typed;
      },
      onType: onChange,
    });
  }

  function handOver() {
    enterEditor(text, () => editorRef.current?.focus());
    whenTyped(text, () => {
      if (text.kept) {
        const { activeElement } = document;
        editorRef.current?.insertHtml(convertPlainTextToHtml(text.kept));
        // Who has gone on to another field stays there, while the insertion takes the focus.
        if (activeElement instanceof HTMLElement) activeElement.focus();
        onChange();
      }
      onReady();
    });
  }

  const marks = { [composeIdAttribute]: text.composeId };
  return (
    <Suspense
      fallback={
        <EditorLoading {...marks} onEnter={enter}>
          <SpinLoading />
        </EditorLoading>
      }
    >
      {children}
      <ReadyListener onReady={handOver} />
    </Suspense>
  );
}
