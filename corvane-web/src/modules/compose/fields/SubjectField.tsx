import type { ReactNode, RefObject } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useComposerSubject } from '../composer/useComposerValue.ts';
import type { Composer } from '../tabs/composeWindows.ts';

export const Subject = styled.input`
  flex: 1;
  min-width: 0;
  padding: 8px 0;
  border: 0;
  outline: 0;
  background: none;
  color: ${({ theme }) => theme.colorTextPrimary};
  font: inherit;
  font-size: var(--subject-size);
  font-weight: 600;
  /* Not its height: above and below its line, a click would place the caret at the start or end of the text. */
  line-height: calc(var(--row-height) + var(--subject-size) - 30px);
  text-overflow: ellipsis;

  &::placeholder {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-weight: 400;
  }
`;

export interface SubjectFieldProps {
  ref: RefObject<HTMLInputElement | null>;
  value: string;
  onChange: (subject: string) => void;
}

function SubjectInput({ ref, value, onChange }: SubjectFieldProps) {
  const { t } = useTranslation();
  return (
    <Subject
      ref={ref}
      aria-label={t('compose.label.subject')}
      placeholder={t('compose.label.subject')}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

/** Follows the subject by itself, so that typing it renders nothing else of the page. */
export function SubjectField({
  ref,
  composer,
  render = (field) => <SubjectInput {...field} />,
}: {
  ref: SubjectFieldProps['ref'];
  composer: Composer;
  render?: (field: SubjectFieldProps) => ReactNode;
}) {
  const value = useComposerSubject(composer);
  return render({ ref, value, onChange: (subject) => composer.setSubject(subject) });
}
