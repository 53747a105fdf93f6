import type { LanguageEntry } from 'corvane-utils';
import { useId } from 'react';
import { styled } from 'styled-components';

const Label = styled.div`
  margin-bottom: 4px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 12px;
  line-height: 20px;
`;

const List = styled.div`
  position: relative;
  flex: 1;
  min-height: 0;
  padding: 4px;
  overflow-y: auto;
  border: 1px solid ${({ theme }) => theme.colorBorderSecondary};
  border-radius: 8px;
  scrollbar-width: thin;
`;

const Option = styled.label`
  display: flex;
  gap: 8px;
  align-items: center;
  height: 28px;
  padding: 0 8px;
  border-radius: 4px;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &:has(:checked) {
    font-weight: 500;
    background: ${({ theme }) => theme.colorOverlayPress};
  }

  input {
    margin: 0;
    accent-color: ${({ theme }) => theme.colorPrimary};
  }
`;

const scrollIntoView = (option: HTMLElement | null) => {
  option?.scrollIntoView({ block: 'nearest' });
};

/** The window is too small for a drop-down, so the languages are listed in place. */
export function LanguageList({
  label,
  languages,
  value,
  onChange,
}: {
  label: string;
  languages: readonly LanguageEntry[];
  value: string;
  onChange(language: string): void;
}) {
  const id = useId();
  return (
    <>
      <Label id={id}>{label}</Label>
      <List role="radiogroup" aria-labelledby={id}>
        {languages.map(({ key, name }) => (
          <Option key={key} ref={key === value ? scrollIntoView : undefined}>
            <input type="radio" name={id} checked={key === value} onChange={() => onChange(key)} />
            {name}
          </Option>
        ))}
      </List>
    </>
  );
}
