/*
 * Draws the tracks of the free/busy grid, the scale of hours above them and the legend. A track
 * has one cell for each interval of the day, and its states match the starts computed from the
 * time config by index. The meeting lies over the cells as a box placed in percent of the day, and
 * its colour tells whether it meets a taken cell. A click goes the opposite way, from a position
 * on the track to the start of a cell.
 */
import { CalendarFreeBusyPeriodType } from 'corvane-interface';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { MouseEvent } from 'react';
import { css, styled } from 'styled-components';
import { skeletonCss } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MovedEvent } from './movedEvent.ts';
import { isTaken, type MeetingPeriod, type TimeConfig } from './periods.ts';
import { useCalendarFreeBusy } from './useCalendarFreeBusy.ts';

const { NONE, BUSY, HOLIDAY } = CalendarFreeBusyPeriodType;

const hatch = (color: string) =>
  `repeating-linear-gradient(135deg, ${color} 0 2px, transparent 2px 6px)`;

/**
 * Used by the tracks and the legend, so that a state looks the same in both. A cell in a state
 * that isn't listed here stays transparent.
 */
const stateCss = css`
  &[data-state='${BUSY}'] {
    background: color-mix(in srgb, ${({ theme }) => theme.colorPrimary} 45%, transparent);
  }

  &[data-state='${HOLIDAY}'] {
    background: ${({ theme }) => hatch(theme.colorWarning)};
  }

  &[data-state='${NONE}'] {
    background: ${({ theme }) => theme.colorBackgroundTagPrimary};
  }
`;

/**
 * Each child makes its own column, and the minimum of 0 keeps a label from widening it. The
 * columns of the scale and of the tracks therefore coincide.
 */
const Cells = styled.div`
  position: relative;
  display: grid;
  grid-auto-columns: minmax(0, 1fr);
  grid-auto-flow: column;
`;

const Scale = styled(Cells)`
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 11px;
  font-variant-numeric: tabular-nums;
  line-height: 24px;
  white-space: nowrap;
`;

/**
 * Cuts off the part of a meeting that lies outside the day shown.
 */
const Track = styled(Cells)`
  overflow: hidden;
  cursor: pointer;

  > i {
    ${stateCss}
    margin: 6px 0;
  }
`;

const HourLines = styled.span`
  position: absolute;
  inset: 0;
  background-image: linear-gradient(to right, ${({ theme }) => theme.colorLineLight} 1px, transparent 0);
`;

const Note = styled.span`
  align-self: center;
  padding-left: 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

const Skeleton = styled.span`
  ${skeletonCss}
  margin: 6px 0;
`;

/**
 * Out of the grid's flow, so it takes up no cell. The minimum width keeps a very short meeting
 * visible, and the grey stays if the availability is neither free nor busy.
 */
const Meeting = styled.span`
  position: absolute;
  inset-block: 0;
  box-sizing: border-box;
  min-width: 4px;
  border-inline: 2px solid;
  background: color-mix(in srgb, currentColor 14%, transparent);
  color: ${({ theme }) => theme.colorTextTertiary};

  &[data-availability='status.free'] {
    color: ${({ theme }) => theme.colorSuccess};
  }

  &[data-availability='status.busy'] {
    color: ${({ theme }) => theme.colorError};
  }
`;

const Legend = styled.div`
  display: flex;
  align-items: center;
  gap: 6px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: ${({ theme }) => theme.fontSizeS};

  i {
    ${stateCss}
    width: 12px;
    height: 12px;
    border-radius: 2px;
  }

  span {
    margin-right: 10px;
  }
`;

export function FreeBusyLegend() {
  const { t } = useTranslation();
  return (
    <Legend>
      <i data-state={BUSY} />
      <span>{t('calendar.compose.event.freeBusy.busy')}</span>
      <i data-state={HOLIDAY} />
      <span>{t('calendar.compose.event.freeBusy.away')}</span>
      <span>{t('calendar.compose.event.freeBusy.hint')}</span>
    </Legend>
  );
}

/**
 * With a start at midnight, intervals of half an hour and a count of 48, index 3 gives 01:30.
 */
function listCellStarts({ start, intervalMS, intervalCount }: TimeConfig): number[] {
  return Array.from({ length: intervalCount }, (_, index) => start + index * intervalMS);
}

/**
 * Labels every second cell. The others still get an empty `span`, without which the labels would
 * move out of their columns.
 */
export function FreeBusyInstrumentScales(props: {
  timeConfig: TimeConfig;
  timeZone: SafeTimeZoneInfo;
}) {
  return (
    <Scale aria-hidden>
      {listCellStarts(props.timeConfig).map((time, index) => (
        <span key={time}>{index % 2 === 0 && dayjs.safeTz(time, props.timeZone).format('HH')}</span>
      ))}
    </Scale>
  );
}

/** One participant's day. The meeting shows red where they are not free for it. */
export function FreeBusyInstrument({
  participantEmail,
  timeConfig,
  currentMeetingPeriod: { startTimestamp, endTimestamp },
  movedEvent,
  onPickTime,
}: {
  participantEmail: string;
  timeConfig: TimeConfig;
  currentMeetingPeriod: MeetingPeriod;
  movedEvent?: MovedEvent;
  onPickTime: (timestamp: number) => void;
}) {
  const { t } = useTranslation();
  const { periods, isLoading, error } = useCalendarFreeBusy({
    participantEmail,
    timeConfig,
    movedEvent,
  });
  const { start, intervalMS, intervalCount } = timeConfig;
  const cellStarts = listCellStarts(timeConfig);
  // A share of the whole track: with 48 cells, two intervals are about 4.17%, which is then also
  // the distance between the hour lines.
  const toPercent = (ms: number) => `${(ms / (intervalMS * intervalCount)) * 100}%`;
  // Touching isn't overlapping. With a taken cell from 10:00 to 10:30, a meeting from 9:30 to
  // 10:00 has no conflict, but one that ends at 10:01 does.
  const hasConflict = cellStarts.some(
    (time, index) =>
      isTaken(periods[index]) && time < endTimestamp && time + intervalMS > startTimestamp,
  );

  function pick({ currentTarget, clientX }: MouseEvent) {
    // `currentTarget` is the track even if the click lands on a cell or on the meeting, so the
    // position is measured against the whole day.
    const { left, width } = currentTarget.getBoundingClientRect();
    // On a track 960 pixels wide with 48 cells, a click 490 pixels from the left gives 24.5 and so
    // cell 24. A click right on the far edge gives index 48, which has no start and is ignored.
    const time = cellStarts[Math.floor(((clientX - left) / width) * intervalCount)];
    if (time !== undefined) onPickTime(time);
  }

  const known = hasConflict ? 'status.busy' : 'status.free';
  // Free or busy is claimed only if some cell has a state other than `NONE`. `every` is also true
  // for an empty list, so having no periods at all counts as failed.
  const availability = periods.every((state) => state === NONE) ? 'failed' : known;
  const status = t(`calendar.compose.event.freeBusy.${availability}`);
  return (
    <Track role="img" aria-label={isLoading ? t('misctext.loading') : status} onClick={pick}>
      {isLoading && <Skeleton />}
      {error && <Note>{status}</Note>}
      {periods.map((state, index) => (
        <i key={cellStarts[index] ?? index} data-state={state} />
      ))}
      {!error && <HourLines style={{ backgroundSize: toPercent(2 * intervalMS) }} />}
      <Meeting
        data-availability={availability}
        style={{
          left: toPercent(startTimestamp - start),
          width: toPercent(endTimestamp - startTimestamp),
        }}
      />
    </Track>
  );
}
