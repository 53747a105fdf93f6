import { textEllipsisCss } from 'corvane-component';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { styled } from 'styled-components';
import { SLOT_GROUP_HEIGHT } from 'vespora-viewer';
import { CorVaneTooltip } from '#web/components/index.ts';

const Columns = styled.div`
  display: flex;
  font-size: ${({ theme }) => theme.fontSizeS};
  font-variant-numeric: tabular-nums;
  line-height: 16px;
  text-align: end;
`;

const Column = styled.div`
  box-sizing: border-box;
  width: 60px;
  padding-inline-end: 8px;
  color: ${({ theme }) => theme.colorTextTertiary};

  &[data-zone='main'] {
    color: ${({ theme }) => theme.colorTextSecondary};
  }

  > div {
    height: ${SLOT_GROUP_HEIGHT}px;
    translate: 0 -8px;
  }
`;

const Title = styled(Column)`
  ${textEllipsisCss}
  padding-bottom: 4px;
  font-size: 11px;
`;

const markOf = (index: number, all: readonly unknown[]) =>
  index === all.length - 1 ? 'main' : 'extra';

/** One column of times per zone, the main zone last. */
export function TimeGutter({
  gutterTimeStampList,
  timeZoneList,
}: {
  gutterTimeStampList: readonly number[];
  timeZoneList: readonly SafeTimeZoneInfo[];
}) {
  return (
    <Columns aria-hidden>
      {[...timeZoneList.entries()].map(([column, zone]) => (
        <Column key={column} data-zone={markOf(column, timeZoneList)}>
          {[...gutterTimeStampList.entries()].map(([row, time]) => (
            // Keyed by position: when the clocks go back, two rows have the same time.
            <div key={row}>{row > 0 && dayjs.safeTz(time, zone).format('HH:mm')}</div>
          ))}
        </Column>
      ))}
    </Columns>
  );
}

export function TimeGutterHeader({
  timeGutterTitleList: titles,
}: {
  timeGutterTitleList: readonly string[];
}) {
  return (
    <Columns style={{ alignItems: 'flex-end', height: '100%' }}>
      {[...titles.entries()].map(([column, title]) => (
        <CorVaneTooltip key={column} title={title}>
          <Title data-zone={markOf(column, titles)}>{title}</Title>
        </CorVaneTooltip>
      ))}
    </Columns>
  );
}
