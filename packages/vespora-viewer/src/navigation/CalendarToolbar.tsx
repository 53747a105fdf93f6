/*
 * Draws the row of controls above the main view and turns clicks into calls on the shared page
 * model. `useToolbarModel` picks the date, the view mode and three actions from the context and
 * derives whether the selected day is today. `CalendarToolbar` keeps no state of its own: a click
 * changes the shared model, and the next render shows the new date and the pressed view button.
 * The host can add controls, drop the create button or limit the views through props.
 */
import {
  CorVaneButton,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import { dates } from 'pall-calendar';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { t } from '../i18n/kitI18n.ts';
import { KitIcon } from '../KitIcon.tsx';
import { CalendarViewMode, NavEnum } from '../model/enums.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { DateLabel } from './DateLabel.tsx';

/**
 * Pulled out of the enum so that the default for `viewNames` can list them briefly, in the order
 * in which the buttons appear.
 */
const { AGENDA, DAY, WEEK, MONTH } = CalendarViewMode;

interface CalendarToolbarProps {
  /**
   * The buttons follow the order of this list. If the current mode isn't in it, no button is shown
   * as pressed. Each mode must occur once, because it is also the React key.
   */
  viewNames?: readonly CalendarViewMode[];
  /** Turn it off if the host has a button of its own. */
  showCreateButton?: boolean;
  /** The host's controls, shown before the view buttons. */
  children?: ReactNode;
}

/**
 * The doubled class in `.active.active` raises the specificity of the rule so that it can win over
 * the button's own single-class styles. The child selector confines it to direct children, so the
 * buttons nested in the groups are unaffected.
 */
const Bar = styled.div`
  display: flex;
  flex: none;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  padding: 12px 16px;
  background: var(--dt-color-background-container);

  > .active.active {
    color: var(--dt-color-text-tertiary);
    cursor: default;
  }
`;

const Group = styled.div`
  display: flex;
`;

/**
 * Takes up the free width, which pushes the view buttons to the far end. It doesn't shrink below
 * its basis of 112px; the bar wraps instead when room runs out.
 */
const Label = styled.div`
  ${textEllipsisCss}
  flex: 1 0 112px;
  font-size: var(--dt-font-size-x-l);
  font-weight: 600;
`;

/**
 * The resets come first in the nested rule so that the declarations after them win. The pressed
 * button's background depends on the theme: a dark scheme uses the press overlay, any other the
 * elevated background.
 */
const ViewButtons = styled(Group)`
  padding: 2px;
  border-radius: var(--dt-radius-primary);
  background: var(--dt-color-overlay-hover);

  button {
    ${resetNativeButtonCss}
    ${focusRingCss}
    height: 28px;
    padding-inline: 12px;
    border-radius: var(--dt-radius-secondary);
    color: var(--dt-color-text-secondary);

    &:hover {
      color: var(--dt-color-text-primary);
    }

    &.active-btn {
      background: ${({ theme }) =>
        theme.colorScheme === 'dark' ? theme.colorOverlayPress : theme.colorBackgroundElevated};
      box-shadow: var(--dt-box-shadow-s);
      color: var(--dt-color-text-primary);
    }
  }
`;

function useToolbarModel() {
  const { viewData, viewMethod } = useSharedModels().defaultPageHooks;
  const { selectedDate, viewMode, today } = viewData;
  return {
    viewData: {
      selectedDate,
      viewMode,
      isToday: dates.eq(selectedDate, today, 'day'),
      // The translation key is built from the mode's value, so a new mode needs a text under the
      // matching key.
      viewName: (mode: CalendarViewMode) => t(`pc_calendar_view_${mode}`),
    },
    viewMethod: {
      onCreateEvent: viewMethod.createEvent,
      onNavigateChange: viewMethod.navigate,
      onViewClick: viewMethod.chooseViewMode,
    },
  };
}

/** The bar above the main view: today, previous and next, the date, and the choice of view. */
export function CalendarToolbar({
  viewNames = [AGENDA, DAY, WEEK, MONTH],
  showCreateButton = true,
  children,
}: CalendarToolbarProps) {
  const { viewData, viewMethod } = useToolbarModel();
  const { isToday, selectedDate, viewMode, viewName } = viewData;
  const { onCreateEvent, onNavigateChange, onViewClick } = viewMethod;
  // The create handler is wrapped so that the click event isn't passed on as an argument. The
  // today button stays enabled and focusable when today is selected, but `isToday ||` then stops
  // its click from navigating.
  return (
    <Bar>
      {showCreateButton && (
        <CorVaneButton
          type="primary"
          title={t('pc_calendar_create_event')}
          aria-label={t('pc_calendar_create_event')}
          icon={<KitIcon kind="icon_create_fill" width={16} />}
          onClick={() => onCreateEvent()}
        />
      )}
      <CorVaneButton
        autoInsertSpace={false}
        className={isToday ? 'active' : undefined}
        aria-current={isToday ? 'date' : undefined}
        onClick={() => isToday || onNavigateChange(NavEnum.TODAY)}
      >
        {t('pc_calendar_goto_today')}
      </CorVaneButton>
      <Group>
        <IconButton
          title={t('pc_calendar_previous')}
          icon={<KitIcon kind="icon_left_line" width={12} />}
          onClick={() => onNavigateChange(NavEnum.PREVIOUS)}
        />
        <IconButton
          title={t('pc_calendar_next')}
          icon={<KitIcon kind="icon_right_line" width={12} />}
          onClick={() => onNavigateChange(NavEnum.NEXT)}
        />
      </Group>
      <Label aria-live="polite">
        <DateLabel current={selectedDate} view={viewMode} />
      </Label>
      {children}
      <ViewButtons>
        {viewNames.map((mode) => (
          <button
            key={mode}
            type="button"
            className={mode === viewMode ? 'active-btn' : undefined}
            aria-pressed={mode === viewMode}
            onClick={() => onViewClick(mode)}
          >
            {viewName(mode)}
          </button>
        ))}
      </ViewButtons>
    </Bar>
  );
}
