/*
 * Connects the viewer's model to the calendar grid. The model supplies events, formats, components
 * and handlers, while the view, the date and the slot callbacks come straight from the props, so
 * the parent stays in charge of them.
 */
import { Calendar, withDragAndDrop } from 'pall-calendar';
import type { EventInstance } from '../model/types.ts';
import { localizer } from '../time/kitDate.ts';
import { CoreStyles } from './CoreStyles.ts';
import { STEP, TIMESLOTS } from './constants.ts';
import { GridSlotsContext } from './coreProps.ts';
import { type CalendarCoreProps, useCalendarCoreModel } from './useCalendarCoreModel.ts';

/**
 * Wrapped once, outside the component. Wrapping during a render would make a new component type
 * each time, and React would remount the whole grid.
 */
const Grid = withDragAndDrop<EventInstance>(Calendar);

/** The grid with the viewer's events, cells and headers. */
export function CalendarCore(props: CalendarCoreProps) {
  // `viewMethod` is spread onto the grid first, so a prop written out below it wins over a method
  // of the same name.
  const { viewData, viewMethod } = useCalendarCoreModel({ props });
  return (
    <GridSlotsContext value={props}>
      <CoreStyles>
        <Grid
          {...viewMethod}
          popup
          selectable
          resizable
          localizer={localizer}
          culture={viewData.culture}
          formats={viewData.formats}
          messages={viewData.renderMessage}
          views={viewData.allViews}
          components={viewData.components}
          events={viewData.eventInstances}
          view={props.viewMode}
          date={props.selectedDate}
          selected={viewData.selected}
          draggableAccessor="draggable"
          resizableAccessor="resizeable"
          step={STEP}
          timeslots={TIMESLOTS}
          onSelectSlot={props.onSelectSlot}
          onViewDidMount={props.onViewDidMount}
          onViewDidUpdate={props.onViewDidUpdate}
          onOverlayChange={props.onOverlayChange}
        />
      </CoreStyles>
    </GridSlotsContext>
  );
}
