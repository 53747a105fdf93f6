/*
 * Renders the text of one event inside the grid and fits it to the space. Events that must not be
 * read get a fixed notice before any of their data is used, then all-day and month events take
 * short forms. Only the day and week views go on to count lines from the box's height and width.
 * From that count follow the title's clamp, its direction and whether the details appear.
 */
import { classNames, NARROW_PERCENT } from 'pall-calendar';
import type { ReactNode } from 'react';
import { t } from '../i18n/kitI18n.ts';
import { KitIcon } from '../KitIcon.tsx';
import { CalendarNavType, CalendarViewMode, PrivilegeEnum } from '../model/enums.ts';
import { isLessThanOneHour, isNormalEvent } from '../model/eventStatus.ts';
import { getEventTooltip, getSourceString } from '../model/eventTexts.ts';
import type { EventInstance, NavModel } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { formatEventClock } from '../time/kitDate.ts';
import { LineHeight, MAX_CALENDAR_VERSION } from './constants.ts';

/** With four events side by side, words don't fit across, so the title runs down the box. */
const maxVerticalWidth = 25;

interface EventCellProps {
  eventInstance: EventInstance;
  /** Of the event's box in a time column, in pixels. */
  height?: number;
  /** Of that box, in percent of its column. */
  width?: number;
}

function useEventCellModel() {
  const { appHooks, defaultPageHooks, calendarHook } = useSharedModels();
  return {
    viewData: {
      myOpenId: appHooks.viewData.myOpenId,
      viewMode: defaultPageHooks.viewData.viewMode,
      navCache: calendarHook.viewData.calendarNavCache,
    },
  };
}

/** Whether the event's content must not be shown. */
export function needsUpgradeTip(event: EventInstance, navModel: NavModel | undefined): boolean {
  // The calendar's privilege counts only for events marked `isShareFolder` in a calendar of the
  // normal type. Without a `navModel` nothing is forbidden by this rule.
  const isForbidden =
    !!event.isShareFolder &&
    navModel?.type === CalendarNavType.NORMAL &&
    navModel.model.privilege === PrivilegeEnum.NO_PERMISSION;
  // An event without a version counts as 0.
  const isTooNew = (event.calendarTypeVersion ?? 0) > MAX_CALENDAR_VERSION;
  return isNormalEvent(event) && (isTooNew || isForbidden);
}

function renderLocation({ location, extension }: EventInstance): ReactNode {
  // A room name without a location gives just the icon. With neither, the result is falsy, so
  // `renderDetails` can drop its whole span.
  if (!location) return extension?.roomName && <KitIcon kind="icon_meetingroom" width={12} />;
  return (
    <>
      <KitIcon kind="icon_location" width={12} />
      {location}
    </>
  );
}

function renderDetails(event: EventInstance, source: string): ReactNode {
  const location = renderLocation(event);
  return (
    (source || location) && (
      <span className="event-details">
        {source && `${source} `}
        {location}
      </span>
    )
  );
}

/** What an event shows inside the month, week and day views. */
export function EventCell({ eventInstance: event, height, width = 100 }: EventCellProps) {
  const { myOpenId, viewMode, navCache } = useEventCellModel().viewData;
  const navModel = navCache.get(event.navId);
  // All forms of the cell share this wrapper, so each carries the event's id. A `mark` of false
  // adds no class.
  const cell = (content: ReactNode, tooltip?: string, mark?: string | false) => (
    <span
      className={classNames('pall-calendar-event-cell', viewMode, mark)}
      data-event-id={event.id}
      title={tooltip}
    >
      {content}
    </span>
  );
  const plain = (text: string) => cell(<span className="event-title">{text}</span>, text);
  if (needsUpgradeTip(event, navModel)) return plain(t('pw_calendar_version_too_old'));

  const isMonth = viewMode === CalendarViewMode.MONTH;
  // The month view prefers the original subject of a normal event and falls back to the title if
  // that is empty.
  const subject = (isMonth && isNormalEvent(event) && event.originSubject) || event.title;
  const allDaySource = event.allDay && getSourceString(navModel, myOpenId);
  // A title 'Fair' with the source 'Team' reads 'Fair | Team'. For a timed event `allDaySource` is
  // false, and the subject stands alone.
  const title = allDaySource ? `${subject} | ${allDaySource}` : subject;
  if (title === '') return plain(t('pc_calendar_empty_title'));

  const tooltip = getEventTooltip(event, title);
  if (event.allDay) return cell(<span className="event-title">{title}</span>, tooltip);
  if (viewMode !== CalendarViewMode.DAY && viewMode !== CalendarViewMode.WEEK) {
    return cell(
      <>
        <span className="event-start-time">{formatEventClock(event.start)}</span>
        <span className="event-title">{title}</span>
      </>,
      tooltip,
    );
  }

  // One line is held back for the details. A box four line heights tall gives 3, and one without a
  // known height counts as a single line.
  const lines = height === undefined ? 1 : Math.round(height / LineHeight) - 1;
  const isNarrow = width <= NARROW_PERCENT;
  // Two lines plus the one held back make three line heights, the least a title that runs
  // downwards gets.
  const isVertical = width <= maxVerticalWidth && lines >= 2;
  // A narrow box shows no details, so the title takes their line back: at four line heights it
  // gets 4 lines instead of 3. The maximum covers a box too low for one line, where `lines` is 0
  // or less.
  const titleLines = isNarrow ? lines + 1 : Math.max(1, lines);
  const source = isNormalEvent(event) ? getSourceString(navModel, myOpenId) : '';
  // When the details are left out, the source is still rendered for screen readers.
  const hasDetails = !isNarrow && isNormalEvent(event) && navModel && lines >= 1;
  return cell(
    <>
      <span
        className={classNames(
          'event-title',
          lines > 2 ? 'multiple-line' : 'one-line',
          isVertical && 'vertical',
        )}
        style={titleLines > 1 ? { '--vsg-title-lines': titleLines } : undefined}
      >
        {title}
      </span>
      {hasDetails
        ? renderDetails(event, source)
        : // Only its colour shows whose event it is.
          source && <span className="for-screen-readers">{source}</span>}
    </>,
    tooltip,
    isLessThanOneHour(event) && 'in-one-line',
  );
}
