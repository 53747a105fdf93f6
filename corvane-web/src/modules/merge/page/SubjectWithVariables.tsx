import { type KeyboardEvent, type RefObject, useRef } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { Subject } from './composeViews.ts';
import { getSubjectSegments, widenDeletion } from './subjectVariables.ts';

const Field = styled.div`
  position: relative;
  display: flex;
  flex: 1;
  min-width: 0;

  > input {
    position: relative;
    text-overflow: clip;
  }
`;

/** An input can't style a part of its text, so an invisible copy behind it carries the marks. */
const Backdrop = styled.div`
  position: absolute;
  inset: 0;
  align-content: center;
  overflow: hidden;
  color: transparent;
  font-size: var(--subject-size);
  font-weight: 600;
  white-space: pre;

  mark {
    border-radius: ${({ theme }) => theme.radiusTertiary};
    background: color-mix(in srgb, ${({ theme }) => theme.colorPrimary} 16%, transparent);
    color: inherit;
  }
`;

/** The subject field. Its known variables are marked, and are only ever deleted whole. */
export function SubjectWithVariables({
  ref,
  value,
  highlightableVariables,
  onChange,
}: {
  ref: RefObject<HTMLInputElement | null>;
  value: string;
  highlightableVariables: readonly string[];
  onChange: (subject: string) => void;
}) {
  const { t } = useTranslation();
  const backdrop = useRef<HTMLDivElement>(null);
  const segments = getSubjectSegments(value, highlightableVariables);

  function handleKey({ key, currentTarget: input, nativeEvent }: KeyboardEvent<HTMLInputElement>) {
    if ((key !== 'Backspace' && key !== 'Delete') || nativeEvent.isComposing) return;
    const widened = widenDeletion(
      segments.filter(({ type }) => type === 'highlight'),
      key === 'Backspace' ? 'backward' : 'forward',
      { start: input.selectionStart ?? 0, end: input.selectionEnd ?? 0 },
    );
    // The key's default action then deletes the selection.
    if (widened) input.setSelectionRange(widened.start, widened.end);
  }

  return (
    <Field>
      <Backdrop ref={backdrop} aria-hidden>
        {segments.map(({ key, type, text }) =>
          type === 'text' ? text : <mark key={key}>{text}</mark>,
        )}
      </Backdrop>
      <Subject
        ref={ref}
        name="subject"
        aria-label={t('compose.label.subject')}
        placeholder={t('compose.label.subject')}
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onKeyDown={handleKey}
        onScroll={({ currentTarget }) => backdrop.current?.scrollTo(currentTarget.scrollLeft, 0)}
      />
    </Field>
  );
}
