import { keyframes, styled } from 'styled-components';
import { DefaultEventCard } from '../card/DefaultEventCard.tsx';
import { CalendarCore } from '../core/CalendarCore.tsx';
import { t } from '../i18n/kitI18n.ts';
import type { EventInstance } from '../model/types.ts';
import { CalendarPopover, CalendarPopoverFixed } from '../popover/CalendarPopover.tsx';
import { useSharedModels } from '../root/AppContext.ts';
import { type CalendarMainViewProps, useMainViewModel } from './useMainViewModel.ts';

const Frame = styled.div`
  position: relative;
  flex: 1;
  min-width: 0;
  min-height: 0;
  height: 100%;
  contain: size;
  outline: none;
`;

const slide = keyframes`
  from {
    translate: -100%;
  }

  to {
    translate: 400%;
  }
`;

/** It starts late, so that a fast load shows no flicker. */
const LoadingBar = styled.div`
  position: absolute;
  inset: 0 0 auto;
  z-index: 2;
  height: 2px;
  overflow: hidden;
  pointer-events: none;

  &::before {
    display: block;
    width: 25%;
    height: 100%;
    background: var(--dt-color-primary);
    translate: -100%;
    animation: ${slide} 1.4s 400ms ease-in-out infinite;
    content: '';
  }
`;

/** The month, week, day or schedule view with its popovers. It fills its parent. */
export function CalendarMainView(props: CalendarMainViewProps) {
  // The grid keeps days that it has worked out, which another zone doesn't share.
  return <ZonedMainView key={useSharedModels().appHooks.viewData.clockKey} {...props} />;
}

function ZonedMainView(props: CalendarMainViewProps) {
  const { viewData, viewMethod } = useMainViewModel({ props });
  const { selectedEvent, draft, isLoading, parentRef, myOpenId } = viewData;
  const { closeCard, discardDraft } = viewMethod;

  function renderCard(eventInstance: EventInstance) {
    const cardProps = { eventInstance, onClose: () => closeCard(eventInstance) };
    if (props.eventCardRender) return props.eventCardRender(cardProps);
    return <DefaultEventCard {...props} {...cardProps} myOpenId={myOpenId} />;
  }

  return (
    <Frame ref={parentRef} className={props.className} aria-busy={isLoading}>
      {isLoading && <LoadingBar />}
      <CalendarCore
        {...props}
        viewMode={viewData.viewMode}
        selectedDate={viewData.selectedDate}
        selectedEvent={selectedEvent}
        navCache={viewData.navCache}
        onSelectSlot={viewMethod.onSelectSlot}
        onSelectEvent={viewMethod.onSelectEvent}
      />
      <CalendarPopover
        key={selectedEvent?.id}
        label={t('pc_calendar_event_card')}
        visible={!!selectedEvent}
        parentRef={parentRef}
        getSelectedNode={viewMethod.getSelectedNode}
        getOuterFocus={viewMethod.getOuterFocus}
        onVisibleChange={(visible) => visible || closeCard()}
      >
        {selectedEvent && renderCard(selectedEvent)}
      </CalendarPopover>
      <CalendarPopoverFixed
        label={t('pc_calendar_create_event')}
        visible={!!draft}
        parentRef={parentRef}
        getSelectedNode={viewMethod.getDraftNode}
        onVisibleChange={(visible) => visible || discardDraft()}
      >
        {draft &&
          props.createEventPopWndRender?.({
            draft,
            onSave: viewMethod.saveDraft,
            onClose: discardDraft,
          })}
      </CalendarPopoverFixed>
    </Frame>
  );
}
