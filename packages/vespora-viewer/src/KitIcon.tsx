/*
 * Draws an icon of the component library by a string name, so that data such as a menu entry can
 * name its icon without importing a component.
 */
import {
  AddIcon,
  CalendarTimeIcon,
  CheckboxCheckedIcon,
  CheckboxIcon,
  CloseIcon,
  DeleteIcon,
  DisableIcon,
  DownArrowIcon,
  EditIcon,
  LeftArrowIcon,
  LocationIcon,
  MeetingRoomIcon,
  RightArrowIcon,
  ShareIcon,
} from 'corvane-component';

const icons = {
  icon_act_close: DownArrowIcon,
  icon_act_open: RightArrowIcon,
  icon_checkbox: CheckboxIcon,
  icon_checkbox_select: CheckboxCheckedIcon,
  icon_create_fill: AddIcon,
  icon_info_cancel_line: DisableIcon,
  icon_left_line: LeftArrowIcon,
  icon_location: LocationIcon,
  icon_meetingroom: MeetingRoomIcon,
  icon_pen: EditIcon,
  icon_recycle_line: DeleteIcon,
  icon_right_line: RightArrowIcon,
  icon_share1: ShareIcon,
  icon_time: CalendarTimeIcon,
  icon_wd_close: CloseIcon,
};

/**
 * Derived from the table, so a name without an entry fails to compile and the lookup in `KitIcon`
 * needs no fallback.
 */
export type IconKind = keyof typeof icons;

export function KitIcon({ kind, width }: { kind: IconKind; width: number }) {
  const Icon = icons[kind];
  return <Icon size={width} />;
}
