/*
 * Lays out the built-in event card from top to bottom: icon menu, title, rows of details, an error
 * message and the response buttons. The state and the decisions on what to offer come from
 * `useDefaultEventCardModel`, and the markup here turns its `viewData` into elements. What may be
 * read is decided here, by one flag that withholds the title and the private rows together.
 */
import { CorVaneButton } from 'corvane-component';
import { styled } from 'styled-components';
import { needsUpgradeTip } from '../core/EventCell.tsx';
import { t } from '../i18n/kitI18n.ts';
import { type IconKind, KitIcon } from '../KitIcon.tsx';
import { getNavColor } from '../model/colors.ts';
import { PrivilegeEnum } from '../model/enums.ts';
import { isLineThroughEvent } from '../model/eventStatus.ts';
import { getDatedTimeText, getSourceString } from '../model/eventTexts.ts';
import { type CellData, EventContentCell } from './EventContentCell.tsx';
import { SubMenuWithIcon, TooltipIcon } from './headerControls.tsx';
import {
  type DefaultEventCardProps,
  useDefaultEventCardModel,
} from './useDefaultEventCardModel.ts';

/**
 * The zero minimum lets the column be narrower than its longest word, so the text wraps inside the
 * 272 px that the side padding leaves of 304.
 */
const Card = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr);
  gap: 8px;
  width: 304px;
  padding: 8px 16px 16px;
`;

/**
 * The negative margin pulls the last button into the card's 16 px padding, 8 px from the edge.
 */
const Menu = styled.div`
  display: flex;
  justify-content: flex-end;
  margin-inline-end: -8px;
  color: var(--dt-color-text-secondary);
`;

/**
 * The primary colour holds only while neither the event nor its calendar has a colour, as the card
 * sets `borderColor` inline.
 */
const Title = styled.div`
  padding-inline-start: 8px;
  border-inline-start: 4px solid var(--dt-color-primary);
  font-size: var(--dt-font-size-l);
  font-weight: 600;
  overflow-wrap: anywhere;
`;

const Row = styled.div`
  display: flex;
  gap: 8px;
  color: var(--dt-color-text-secondary);
  overflow-wrap: anywhere;
  /* Keeps positioned elements of a description inside the row. */
  contain: paint;

  > svg {
    margin-top: 2px;
  }
`;

const Footer = styled.div`
  display: grid;
  grid-auto-flow: column;
  gap: 8px;
  margin-top: 8px;
`;

const Failure = styled.div`
  color: var(--dt-color-text-error);
`;

/**
 * An empty or missing text yields no row, so the card can pass optional fields unchecked. The
 * cell's props are spread after the default `nodeType`, which lets the description ask for
 * `richText`.
 */
function ContentRow({ iconName, ...cell }: Partial<CellData> & { iconName?: IconKind }) {
  if (!cell.text) return null;
  return (
    <Row>
      {iconName && <KitIcon kind={iconName} width={16} />}
      <EventContentCell cellData={{ nodeType: 'text', ...cell }} />
    </Row>
  );
}

/** For hosts without an `eventCardRender`. The client has one: `modules/calendar/event/EventCard.tsx`. */
export function DefaultEventCard(props: DefaultEventCardProps) {
  const { viewData } = useDefaultEventCardModel({ props });
  const { event, navModel, meetingRoom, footerButtons } = viewData;
  // Two separate reasons hide an event: its own privilege, or the check that the grid's cells use
  // as well. The time and the source stay visible in both cases.
  const isHidden =
    event.privilege === PrivilegeEnum.NO_PERMISSION || needsUpgradeTip(event, navModel);
  // The texts in `tips` serve as React keys, so the entries of one header need different texts. An
  // entry with `subMenus` becomes a list, any other a plain button.
  return (
    <Card>
      <Menu>
        {viewData.headerMenu.map(({ subMenus, tips, ...entry }) =>
          subMenus ? (
            <SubMenuWithIcon key={tips} toolTips={tips} subMenus={subMenus} {...entry} />
          ) : (
            <TooltipIcon key={tips} tips={tips} {...entry} />
          ),
        )}
      </Menu>
      <Title
        style={{
          borderColor: event.color ?? (navModel && getNavColor(navModel, 1)),
          textDecoration: isLineThroughEvent(event) ? 'line-through' : undefined,
        }}
      >
        {isHidden
          ? t('pw_calendar_detail_no_privilege')
          : event.title || t('pc_calendar_empty_title')}
      </Title>
      <ContentRow iconName="icon_time" text={getDatedTimeText(event)} />
      {!isHidden && (
        <>
          <ContentRow iconName="icon_location" text={event.location} />
          <ContentRow {...meetingRoom} />
          <ContentRow nodeType="richText" text={event.description} />
        </>
      )}
      <ContentRow text={getSourceString(navModel, props.myOpenId)} />
      {viewData.hasFailed && <Failure role="alert">{t('pc_calendar_action_failed')}</Failure>}
      {footerButtons.length > 0 && (
        <Footer>
          {footerButtons.map(({ status, text, disable, onClick }) => (
            <CorVaneButton key={status} disabled={disable} onClick={onClick}>
              {text}
            </CorVaneButton>
          ))}
        </Footer>
      )}
      {viewData.modalPlaceholder}
    </Card>
  );
}
