import type { Person } from 'corvane-spec';
import { type CSSProperties, Fragment, type ReactNode, useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { Resizable } from '../resizable/Resizable.tsx';
import { textEllipsisCss } from '../styles/textEllipsis.ts';
import { growData, type SummaryData, shrinkData } from './summarySteps.ts';

interface SummaryEntry {
  recipient: Person;
  style: CSSProperties;
  showSeparator: boolean;
}

/** Memoise the lists and renderers: a new one makes the line look for its room again. */
export interface RecipientSummaryLineProps {
  to?: readonly Person[];
  cc?: readonly Person[];
  bcc?: readonly Person[];
  recipientRender?: (entry: SummaryEntry) => ReactNode;
  /** Tells how many recipients the line has no room for. */
  moreTextRender: (hiddenCount: number) => ReactNode;
}

const Line = styled.div`
  display: flex;
  gap: 4px;
  line-height: 24px;
  white-space: nowrap;
`;

const OnlyEntry = styled.div`
  overflow: clip;
  overflow-clip-margin: 4px;
`;

const EntryText = styled.span`
  ${textEllipsisCss}
`;

const MoreText = styled.span`
  margin-left: 4px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

const nobody: readonly Person[] = [];
/** Even the last one may be wider than the line. */
const entryStyle: CSSProperties = { minWidth: 0 };

/** The recipients of a mail on one line: as many as it has room for, and the count of the others. */
export function RecipientSummaryLine({
  to = nobody,
  cc = nobody,
  bcc = nobody,
  recipientRender = renderRecipient,
  moreTextRender,
}: RecipientSummaryLineProps) {
  const { initialData, shrink, grow } = useMemo(() => {
    const toCount = Math.min(to.length, 1);
    const ccCount = toCount > 0 ? 0 : Math.min(cc.length, 1);
    const bccCount = toCount + ccCount > 0 ? 0 : Math.min(bcc.length, 1);
    const minimums = { toCount, ccCount, bccCount };
    return {
      initialData: {
        displayToCount: toCount,
        displayCcCount: ccCount,
        displayBccCount: bccCount,
      },
      shrink: (data: SummaryData) => shrinkData(data, minimums),
      grow: (data: SummaryData) => growData(data, { to, cc, bcc }),
    };
  }, [to, cc, bcc]);

  const renderData = useCallback(
    ({ displayToCount, displayCcCount, displayBccCount }: SummaryData) => {
      const shown = [
        ...to.slice(0, displayToCount),
        ...cc.slice(0, displayCcCount),
        ...bcc.slice(0, displayBccCount),
      ];
      const hiddenCount = to.length + cc.length + bcc.length - shown.length;
      return (
        <Line>
          {shown.map((recipient, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a header may name the same address twice.
            <Fragment key={index}>
              {recipientRender({
                recipient,
                style: entryStyle,
                showSeparator: index < shown.length - 1,
              })}
            </Fragment>
          ))}
          {hiddenCount > 0 && <MoreText>{moreTextRender(hiddenCount)}</MoreText>}
        </Line>
      );
    },
    [to, cc, bcc, recipientRender, moreTextRender],
  );

  // Most mails have one recipient, and measuring lays out the page several times.
  if (to.length + cc.length + bcc.length <= 1) {
    return <OnlyEntry>{renderData(initialData)}</OnlyEntry>;
  }
  return (
    <Resizable
      initialData={initialData}
      shrinkData={shrink}
      growData={grow}
      renderData={renderData}
    />
  );
}

function renderRecipient({ recipient: { name, email }, style, showSeparator }: SummaryEntry) {
  return (
    <EntryText style={style}>
      {name || email}
      {showSeparator && ';'}
    </EntryText>
  );
}
