/**
 * Maps icon names of several sets to what they are drawn from: one drawing of the icon library, or
 * a list of pieces laid out on a shared grid. The tables are plain data, and `bar` has turned its
 * numbers into finished path strings by the time the module has loaded. A plain string can't carry
 * a weight, scale or move, so an entry that needs one is a list even when it has a single piece.
 * Order within a list counts in `twoColorPictures`, where the first piece gets its own colour.
 * Names in `nonZeroIcons` must match keys of `setPictures` exactly, as a misspelt one raises no
 * type error.
 */
export type Weight = 'regular' | 'bold' | 'fill';

/**
 * A piece of a picture on a grid of 256 units: a drawing of the icon library by its name, or path
 * data of our own, scaled about the middle of the grid and then moved.
 */
export type Piece = ({ from: string; weight?: Weight } | { path: string }) & {
  /**
   * A factor, not a size: 0.5 shrinks the range 0 to 256 to 64 to 192, because the middle at 128
   * stays put. Lines shrink along with the shape, so a line of 16 units is only 8 thick at 0.5. A
   * heavier weight makes up for some of that, as with the small bold `x` of `CancelMarkIcon` at
   * 0.44.
   */
  scale?: number;
  /**
   * In units of the full grid, untouched by `scale`; a positive y moves down. In
   * `VerticalAlignMiddleOutlined` the upper arrow at 0.5 covers 64 to 192 in height, and -64 takes
   * it to 0 to 128. Were the move applied before the scaling, it would count for only -32, and the
   * arrow's space would reach down to 160, right across the bar that lies between 120 and 136.
   */
  move?: [x: number, y: number];
};

/** A drawing of the icon library by its name, or several pieces that don't overlap. */
export type Picture = string | Piece[];

/** A horizontal bar with round ends, as thick as every line of the family. */
const bar = (left: number, right: number, middle: number, thickness = 16) => {
  // The radius of the round ends, which lie within `left` and `right` instead of sticking out. For
  // `bar(40, 216, 136)` it is 8: the path starts at 48, 128, runs to 208, turns through a half
  // circle that reaches 216, and returns along 144 to the one that reaches 40. `right - left` must
  // be at least `thickness`; at exactly that the bar is a circle, and below it the straight edges
  // would run backwards. The outline goes clockwise, which matters to the non-zero rule if a bar
  // is ever joined with other outlines.
  const r = thickness / 2;
  return {
    path: `M${left + r} ${middle - r}H${right - r}a${r} ${r} 0 0 1 0 ${thickness}H${left + r}a${r} ${r} 0 0 1 0 ${-thickness}Z`,
  };
};

/**
 * One array shared by `MoreLOutlined`, `MoreOutlined` and `MoreIcon`, across two tables, so code
 * that changed it in place would change all three icons. It is a list only because of the weight.
 */
const dots: Picture = [{ from: 'dots-three', weight: 'bold' }];
/**
 * The small star in the upper right corner of the AI icons. Its middle lands at 128 + 76 = 204
 * across and 128 - 76 = 52 down, and its space spans about 150 to 258 across and -2 to 106 down.
 * That is slightly more than the grid, so it relies on the drawing having an empty margin. The
 * main piece beside it has to make room: at 0.9 with a move of -12, 12 its space ends near 231
 * across and starts near 25 down. Changing either one means checking both for overlap.
 */
const spark: Piece = { from: 'star-four', weight: 'fill', scale: 0.42, move: [76, -76] };

/** The messaging product's set; the letter before the variant tells the grid (24, 16, else 48). */
export const setPictures: Record<string, Picture> = {
  AIReplyLOutlined: [{ from: 'arrow-bend-up-left', scale: 0.9, move: [-12, 12] }, spark],
  AIReplySuggestionLOutlined: [{ from: 'chat-centered-text', scale: 0.8, move: [-24, 24] }, spark],
  AIWritingLOutlined: 'magic-wand',
  AddContactOutlined: 'user-plus',
  AddToLOutlined: 'plus',
  AddToOutlined: 'plus',
  AddToSOutlined: 'plus',
  AddWithcircleFilled: 'plus-circle',
  AddWithcircleLOutlined: 'plus-circle',
  AliganCenterLOutlined: 'text-align-center',
  AliganLeftLOutlined: 'text-align-left',
  AliganRightLOutlined: 'text-align-right',
  AppendixLOutlined: 'paperclip',
  ApprovalLFilled: 'stamp',
  ApprovalLOutlined: 'stamp',
  AttachmentLightFilled: 'file-text',
  AuthenticationLOutlined: 'shield-check',
  BlacklistLOutlined: 'prohibit',
  CancelLOutlined: 'x-circle',
  CheckCircleFilled: 'check-circle',
  CheckCircleLOutlined: 'check-circle',
  CheckLOutlined: 'check',
  CheckOutlined: 'check',
  ClearFormatLOutlined: 'eraser',
  CloseLOutlined: 'x',
  CloseOutlined: 'x',
  CloseSOutlined: 'x',
  CodeLOutlined: 'code',
  ContactsLOutlined: 'address-book',
  CopyLOutlined: 'copy',
  CopyOutlined: 'copy',
  CreateTeamSOutlined: 'users-three',
  DeleteLOutlined: 'trash',
  DownArrowLOutlined: 'caret-down',
  DownArrowOutlined: 'caret-down',
  DropDownArrowDownOutlined: [{ from: 'caret-down', weight: 'fill' }],
  EditFilled: 'pencil-simple',
  EditLOutlined: 'pencil-simple',
  EmailGroupLOutlined: 'users-three',
  ErrorFilled: 'warning-circle',
  ErrorLFilled: 'warning-circle',
  ErrorLOutlined: 'warning-circle',
  EventFilled: 'calendar',
  FilterLOutlined: 'funnel',
  FolderLOutlined: 'folder',
  FollowLOutlined: 'star',
  GlobalTranslateLOutlined: 'translate',
  HelpLFilled: 'question',
  ImageLightFilled: 'file-image',
  InboxLOutlined: 'tray',
  IncreaseIndentLOutlined: 'text-indent',
  IndentLOutlined: [bar(88, 216, 72), bar(40, 216, 136), bar(40, 216, 200)],
  InformationThereLOutlined: 'info',
  InformationThereOutlined: 'info',
  ItalicLOutlined: 'text-italic',
  LeftArrowLOutlined: 'caret-left',
  LeftArrowOutlined: 'caret-left',
  LineHeightLOutlined: [
    { from: 'arrows-vertical', scale: 0.9, move: [-72, 8] },
    bar(112, 224, 72),
    bar(112, 224, 136),
    bar(112, 224, 200),
  ],
  LockLOutlined: 'lock-simple',
  MailFilled: 'envelope-simple',
  MailLOutlined: 'envelope-simple',
  MailOutlined: 'envelope-simple',
  MeLOutlined: 'user',
  MeSOutlined: 'user',
  MessageOutlined: 'chat-circle',
  MoreLOutlined: dots,
  MoreOutlined: dots,
  PDFLightFilled: 'file-pdf',
  PictureLOutlined: 'image',
  PinUpFilled: 'push-pin',
  ReadEmailFilled: 'envelope-simple-open',
  ReadEmailLOutlined: 'envelope-simple-open',
  RecentlyUsedLOutlined: 'clock-counter-clockwise',
  RecoverLOutlined: 'arrow-counter-clockwise',
  ReduceIndentLOutlined: 'text-outdent',
  ReplacePictureLOutlined: 'images',
  RightArrowOutlined: 'caret-right',
  RightArrowSOutlined: 'caret-right',
  SaveAsDraftLOutlined: 'note-pencil',
  SearchDriveLOutlined: 'file-magnifying-glass',
  SearchDriveOutlined: 'file-magnifying-glass',
  SearchFileLFilled: 'file-magnifying-glass',
  SearchOutlined: 'magnifying-glass',
  SendLOutlined: 'paper-plane-tilt',
  SendMailOutlined: 'paper-plane-tilt',
  SendOutlined: 'paper-plane-right',
  SheetLOutlined: 'table',
  SmallArrowDownLOutlined: [{ from: 'caret-down', scale: 0.75 }],
  SmallDownArrowLOutlined: [{ from: 'caret-down', scale: 0.75 }],
  SortTwoLOutlined: 'arrows-down-up',
  SortUpLOutlined: 'sort-ascending',
  SpinLoadingOutlined: 'circle-notch',
  StorageFilled: 'hard-drives',
  TagAIFilled: [{ from: 'tag', weight: 'fill', scale: 0.9, move: [-12, 12] }, spark],
  TagAIOutlined: [{ from: 'tag', scale: 0.9, move: [-12, 12] }, spark],
  TagsLFilled: 'tag',
  TagsLOutlined: 'tag',
  TaskLOutlined: 'flag',
  ToDoLOutlined: 'check-square',
  UnderlineLOutlined: 'text-underline',
  UnorderListLOutlined: 'list-bullets',
  UpArrowOutlined: 'caret-up',
  UpgradeLOutlined: 'arrow-circle-up',
  UploadOneLOutlined: 'upload-simple',
  VisibilityOutlined: 'eye',
  WarningLOutlined: 'warning-octagon',
};

/** Set icons whose first piece takes the text colour while the others stay blue. */
export const twoColorPictures: Record<string, Picture> = {
  VerticalAlignBottomOutlined: [bar(40, 216, 216), { from: 'arrow-down', move: [0, -24] }],
  VerticalAlignMiddleOutlined: [
    bar(40, 216, 128),
    { from: 'arrow-down', scale: 0.5, move: [0, -64] },
    { from: 'arrow-up', scale: 0.5, move: [0, 64] },
  ],
  VerticalAlignTopOutlined: [bar(40, 216, 40), { from: 'arrow-up', move: [0, 24] }],
};

/** Set icons that are filled by the non-zero rule; all others take the even-odd rule. */
export const nonZeroIcons = new Set([
  'AddToOutlined',
  'BlacklistLOutlined',
  'CheckCircleFilled',
  'ClearFormatLOutlined',
  'CloseOutlined',
  'DropDownArrowDownOutlined',
  'ErrorFilled',
  'ErrorLFilled',
  'ErrorLOutlined',
  'EventFilled',
  'MailFilled',
  'MessageOutlined',
  'MoreLOutlined',
  'MoreOutlined',
  'ReduceIndentLOutlined',
  'SearchFileLFilled',
  'SheetLOutlined',
  'StorageFilled',
  'TagsLFilled',
  'UpArrowOutlined',
  'WarningLOutlined',
]);

/** The design kit's icons on a grid of 20 units. */
export const veldraPictures: Record<string, Picture> = {
  Check20: 'check',
  Delete20: 'trash',
  LeftBack20: 'caret-left',
  Print20: 'printer',
  RefreshNative20: 'arrows-clockwise',
  RightEnter20: 'caret-right',
};

// An organisation chart cut out of a disc: its outline runs against the disc's.
const organisationDisc: Piece = {
  path:
    'M128 24a104 104 0 1 1 0 208a104 104 0 1 1 0-208Z' +
    'M104 72V112H120V124H80V144H64V184H104V144H96V140H160V144H152V184H192V144H176V124H136V112H152V72Z',
};

/** The kit's own icons on a grid of 1024 units, as icon descriptions. */
export const kitPictures: Record<string, Picture> = {
  AcceptIcon: [{ from: 'check-circle', weight: 'fill' }],
  AddFavIcon: 'star',
  AddIcon: 'plus',
  ArrowWarnIcon: 'warning-circle',
  AttachmentIcon: 'paperclip',
  AuditIcon: 'stamp',
  CalendarIcon: 'calendar-blank',
  CalendarTimeIcon: 'clock',
  CancelMarkIcon: [
    { from: 'flag', scale: 0.88, move: [-16, -16] },
    { from: 'x', weight: 'bold', scale: 0.44, move: [84, 84] },
  ],
  CheckCircleIcon: 'check-circle',
  CloseCircleIcon: 'x-circle',
  CloseIcon: 'x',
  CompleteIcon: 'check-circle',
  ContactMailgroupProfileIcon: [{ from: 'users-three', weight: 'fill' }],
  ContactOrganizationIcon: [organisationDisc],
  CustomFolderIcon: 'folder',
  DeleteIcon: 'trash',
  DeleteIcon2: 'trash-simple',
  DisableIcon: 'prohibit',
  DownArrowIcon: 'caret-down',
  EditIcon: 'pencil-simple',
  EmailGroupIcon: 'users-three',
  EmailGuardIcon: 'shield-check',
  EnvelopIcon: 'envelope-simple',
  ForwardIcon: 'arrow-bend-up-right',
  FullReplyIcon: 'arrow-bend-double-up-left',
  GroupIcon: 'users-three',
  InfoIcon: 'info',
  LineArrowRightIcon: 'arrow-right',
  LockedIcon: 'lock-simple',
  MarkCheckedIcon: [{ from: 'flag', weight: 'fill' }],
  MarkIcon: 'flag',
  MinimizeIcon: [bar(40, 216, 200, 12)],
  MinimizeIcon2: [bar(40, 216, 176, 24)],
  MoreIcon: dots,
  OpenTabIcon: 'arrow-square-out',
  PrintIcon: 'printer',
  RejectIcon: [{ from: 'x-circle', weight: 'fill' }],
  RemoveFavIcon: [{ from: 'star', weight: 'fill' }],
  ReplyIcon: 'arrow-bend-up-left',
  RightArrowIcon: 'caret-right',
  SuccessIcon: [{ from: 'check-circle', weight: 'fill' }],
  TagIcon: 'tag',
  TentativeIcon: [{ from: 'question', weight: 'fill' }],
  UnReadFolderIcon: 'envelope-simple',
  UpArrowIcon: 'caret-up',
  UpwardArrowIcon: 'arrow-up',
  WarningIcon: [{ from: 'warning', weight: 'fill' }],
  WindowsMinimizeIcon: 'minus',
};
