import { Input } from 'antd';
import { SearchOutlinedIcon, textEllipsisCss } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { KeyboardEvent, ReactNode } from 'react';
import { styled } from 'styled-components';
import { ErrorResult, LoadingImage } from '#web/components/index.ts';
import { formatCount } from '#web/utils/index.ts';

const Header = styled.div`
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  height: 44px;
  padding: 0 12px 0 16px;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};
  white-space: nowrap;
  user-select: none;

  h2 {
    ${textEllipsisCss}
    margin: 0;
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
  }

  h2 + span {
    flex: 1;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

export function ListHeader(props: { title: string; total?: number; children?: ReactNode }) {
  return (
    <Header>
      <h2 title={props.title}>{props.title}</h2>
      <span>{props.total ? formatCount(props.total) : undefined}</span>
      {props.children}
    </Header>
  );
}

const SearchIcon = styled(SearchOutlinedIcon)`
  color: ${({ theme }) => theme.colorTextTertiary};
`;

const SearchRow = styled.div`
  flex: none;
  padding: 12px 12px 0;
`;

interface SearchFieldProps {
  label: string;
  value: string;
  onChange: (keyword: string) => void;
}

export function SearchField(props: SearchFieldProps) {
  return (
    <Input
      role="searchbox"
      aria-label={props.label}
      placeholder={props.label}
      prefix={<SearchIcon size={16} />}
      spellCheck={false}
      value={props.value}
      onChange={({ target }) => props.onChange(target.value)}
      onKeyDown={({ key }) => key === 'Escape' && props.onChange('')}
    />
  );
}

/** The search field at the top of a list column. Arrow down goes on to the list's rows. */
export function ListSearch(props: SearchFieldProps) {
  function goToRows(event: KeyboardEvent) {
    if (event.key !== 'ArrowDown' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    event.currentTarget.parentElement?.querySelector<HTMLElement>('[data-row]')?.focus();
  }
  return (
    <SearchRow onKeyDown={goToRows}>
      <SearchField {...props} />
    </SearchRow>
  );
}

/** The scrolling content of the detail column. Leaves room for `FormButtons` below a focused field. */
export const DetailPane = styled.div`
  display: flex;
  flex: 1;
  flex-direction: column;
  gap: 16px;
  min-height: 0;
  padding: 24px 32px;
  overflow-y: auto;
  scroll-padding-bottom: 72px;

  > * {
    max-width: 760px;
  }

  h2,
  h3,
  p {
    margin: 0;
  }

  h2 {
    font-size: ${({ theme }) => theme.fontSizeXL};
    font-weight: 600;
    line-height: 28px;
    overflow-wrap: anywhere;
  }

  h3 {
    font-size: ${({ theme }) => theme.fontSizeM};
    font-weight: 600;
  }
`;

export const Hint = styled.p`
  color: ${({ theme }) => theme.colorTextSecondary};
`;

export const ButtonRow = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
`;

/** Keeps a long form's buttons in view. */
export const FormButtons = styled(ButtonRow)`
  position: sticky;
  z-index: 1;
  bottom: -24px;
  margin-bottom: -24px;
  padding: 12px 0;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  background: ${({ theme }) => theme.colorBackgroundContainer};
`;

export function LoadFailure(props: { error: BasicError; text?: string; reload: () => unknown }) {
  const { code, message, traceId } = props.error;
  const errorMessage = props.text ?? (message || undefined);
  return (
    <ErrorResult
      errorCode={code}
      errorMessage={errorMessage}
      traceId={traceId}
      reload={props.reload}
    />
  );
}

export const Loading = () => <LoadingImage size={20} />;
