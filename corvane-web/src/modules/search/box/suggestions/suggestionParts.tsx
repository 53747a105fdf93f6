import { textEllipsisCss } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { Children, createContext, type ReactNode, use, useId } from 'react';
import { styled } from 'styled-components';
import { ErrorMessage, ListLoading } from '#web/components/index.ts';
import { highlightText } from '#web/components/text/highlightText.tsx';
import { useTranslation } from '#web/hooks/useTranslation.ts';

export const SuggestionContext = createContext<{ chosenId?: string; onDone?: () => void }>({});

export interface SuggestionTabProps {
  /** What the user has typed, trimmed and not empty. */
  keyword: string;
  /** The same once the user pauses; empty before. */
  query: string;
}

const Row = styled.div`
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 10px;
  min-height: 36px;
  padding: 4px 10px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  cursor: pointer;

  > :is(svg, img) {
    flex: none;
    color: ${({ theme }) => theme.colorTextTertiary};
  }

  &:hover,
  &[aria-selected='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-selected='true'] {
    box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorPrimary};
  }

  .highlight {
    background: none;
    color: inherit;
    font-weight: 600;
  }
`;

export const MainText = styled.span`
  ${textEllipsisCss}
  flex: 1;
  min-width: 0;
`;

export const LesserText = styled.span`
  ${textEllipsisCss}
  max-width: 40%;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export const Heading = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 8px 10px 2px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

export const Hint = styled.div`
  padding: 20px 16px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 13px;
  text-align: center;
  overflow-wrap: anywhere;
`;

export const Marked = ({ text, keyword }: { text: string; keyword: string }) =>
  highlightText(text, [keyword]);

/** One entry. The input's arrow keys reach it, and choosing it ends the search box's session. */
export function Suggestion({ onChoose, children }: { onChoose: () => void; children: ReactNode }) {
  const id = useId();
  const { chosenId, onDone } = use(SuggestionContext);
  return (
    <Row
      id={id}
      role="option"
      data-suggestion
      aria-selected={id === chosenId}
      onClick={() => {
        onChoose();
        onDone?.();
      }}
    >
      {children}
    </Row>
  );
}

export function SuggestionGroup(props: { label: string; titled?: boolean; children: ReactNode }) {
  if (Children.toArray(props.children).length === 0) return null;
  return (
    <>
      {props.titled && <Heading aria-hidden>{props.label}</Heading>}
      <div role="listbox" aria-label={props.label}>
        {props.children}
      </div>
    </>
  );
}

/**
 * The groups that have loaded, up to the first that hasn't: a late one must not push others from under the
 * pointer.
 */
export function inOrder(groups: readonly { isLoading: boolean; node: ReactNode }[]): ReactNode[] {
  const firstLoading = groups.findIndex(({ isLoading }) => isLoading);
  return groups.slice(0, firstLoading < 0 ? undefined : firstLoading).map(({ node }) => node);
}

/** A tab's entries, followed by why there are no more. */
export function TabView({
  isEmpty,
  isLoading,
  error,
  children,
}: {
  isEmpty: boolean;
  isLoading: boolean;
  error?: BasicError;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  return (
    <>
      {children}
      {isLoading && <ListLoading rows={isEmpty ? 3 : 1} rowHeight={36} />}
      {!isLoading && error && (
        <Hint role="alert">
          <ErrorMessage
            message={error.message || t('misctext.loadFailed')}
            code={error.code}
            traceId={error.traceId}
            t={t}
          />
        </Hint>
      )}
      {!isLoading && !error && isEmpty && <Hint role="status">{t('misctext.noData')}</Hint>}
    </>
  );
}
