// Drawn by scripts/icons/drawIcons.ts; change the pictures there.

import { patchPallIcon } from '../patchPallIcon.tsx';
import {
  AddContactOutlined,
  AddToLOutlined,
  AddToOutlined,
  AddToSOutlined,
  AddWithcircleFilled,
  AddWithcircleLOutlined,
  AIReplyLOutlined,
  AIReplySuggestionLOutlined,
  AIWritingLOutlined,
  AliganCenterLOutlined,
  AliganLeftLOutlined,
  AliganRightLOutlined,
  AlignJustifyLOutlined,
  AppendixLOutlined,
  ApprovalLFilled,
  ApprovalLOutlined,
  AttachmentLightFilled,
  AuthenticationLOutlined,
  BlacklistLOutlined,
  BoldLOutlined,
  CancelLOutlined,
  CheckCircleFilled,
  CheckCircleLOutlined,
  CheckLOutlined,
  CheckOutlined,
  ClearFormatLOutlined,
  CloseLOutlined,
  CloseOutlined,
  CloseSOutlined,
  CloudLFilled,
  CodeLOutlined,
  ContactsLFilled,
  ContactsLOutlined,
  CopyLOutlined,
  CopyOutlined,
  CreateTeamSOutlined,
  DeleteLOutlined,
  DividerLOutlined,
  DownArrowLOutlined,
  DownArrowOutlined,
  DropDownArrowDownOutlined,
  EditFilled,
  EditLOutlined,
  EmailGroupLFilled,
  EmailGroupLOutlined,
  EmojiLOutlined,
  ErrorFilled,
  ErrorLFilled,
  ErrorLOutlined,
  EventFilled,
  FilterLOutlined,
  FolderLOutlined,
  FollowLFilled,
  FollowLOutlined,
  FormatPainterLOutlined,
  GlobalTranslateLOutlined,
  HelpLFilled,
  HighlightLOutlined,
  ImageLightFilled,
  InboxLOutlined,
  IncreaseIndentLOutlined,
  IndentLOutlined,
  InformationThereLOutlined,
  InformationThereOutlined,
  ItalicLOutlined,
  LeftArrowLOutlined,
  LeftArrowOutlined,
  LineHeightLOutlined,
  LinkLOutlined,
  LockLOutlined,
  MailFilled,
  MailLOutlined,
  MailOutlined,
  MeLOutlined,
  MeSOutlined,
  MessageOutlined,
  MoreLOutlined,
  MoreOutlined,
  OrderListLOutlined,
  PasteLOutlined,
  PDFLightFilled,
  PictureLOutlined,
  PinUpFilled,
  QuoteLOutlined,
  ReadEmailFilled,
  ReadEmailLOutlined,
  RecentlyUsedLOutlined,
  RecoverLOutlined,
  RedoLOutlined,
  ReduceIndentLOutlined,
  ReplacePictureLOutlined,
  RightArrowOutlined,
  RightArrowSOutlined,
  SaveAsDraftLOutlined,
  SearchDriveLOutlined,
  SearchDriveOutlined,
  SearchFileLFilled,
  SearchOutlined,
  SendLOutlined,
  SendMailOutlined,
  SendOutlined,
  SettingLFilled,
  SheetLOutlined,
  SmallArrowDownLOutlined,
  SmallDownArrowLOutlined,
  SortTwoLOutlined,
  SortUpLOutlined,
  SpinLoadingOutlined,
  StorageFilled,
  StrikethroughLOutlined,
  SubscriptLOutlined,
  SuperscriptLOutlined,
  TagAIFilled,
  TagAIOutlined,
  TagsLFilled,
  TagsLOutlined,
  TaskLOutlined,
  TextColorLOutlined,
  ToDoLOutlined,
  UnderlineLOutlined,
  UndoLOutlined,
  UnlinkLOutlined,
  UnorderListLOutlined,
  UpArrowOutlined,
  UpgradeLOutlined,
  UploadOneLOutlined,
  VerticalAlignBottomOutlined,
  VerticalAlignMiddleOutlined,
  VerticalAlignTopOutlined,
  VisibilityOutlined,
  WarningLOutlined,
} from './setIcons.ts';

export const AIReplyLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AIReplyLOutlined);
export const AIReplySuggestionLOutlinedIcon = /* @__PURE__ */ patchPallIcon(
  AIReplySuggestionLOutlined,
);
export const AIWritingLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AIWritingLOutlined);
export const AddContactOutlinedIcon = /* @__PURE__ */ patchPallIcon(AddContactOutlined);
export const AddToLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AddToLOutlined);
export const AddToOutlinedIcon = /* @__PURE__ */ patchPallIcon(AddToOutlined);
export const AddToSOutlinedIcon = /* @__PURE__ */ patchPallIcon(AddToSOutlined);
export const AddWithcircleFilledIcon = /* @__PURE__ */ patchPallIcon(AddWithcircleFilled);
export const AddWithcircleLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AddWithcircleLOutlined);
export const AliganCenterLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AliganCenterLOutlined);
export const AliganLeftLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AliganLeftLOutlined);
export const AliganRightLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AliganRightLOutlined);
export const AlignJustifyLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AlignJustifyLOutlined);
export const AppendixLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AppendixLOutlined);
export const ApprovalLFilledIcon = /* @__PURE__ */ patchPallIcon(ApprovalLFilled);
export const ApprovalLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ApprovalLOutlined);
export const AttachmentLightFilledIcon = /* @__PURE__ */ patchPallIcon(AttachmentLightFilled);
export const AuthenticationLOutlinedIcon = /* @__PURE__ */ patchPallIcon(AuthenticationLOutlined);
export const BlacklistLOutlinedIcon = /* @__PURE__ */ patchPallIcon(BlacklistLOutlined);
export const BoldLOutlinedIcon = /* @__PURE__ */ patchPallIcon(BoldLOutlined);
export const CancelLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CancelLOutlined);
export const CheckCircleFilledIcon = /* @__PURE__ */ patchPallIcon(CheckCircleFilled);
export const CheckCircleLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CheckCircleLOutlined);
export const CheckLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CheckLOutlined);
export const CheckOutlinedIcon = /* @__PURE__ */ patchPallIcon(CheckOutlined);
export const ClearFormatLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ClearFormatLOutlined);
export const CloseLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CloseLOutlined);
export const CloseOutlinedIcon = /* @__PURE__ */ patchPallIcon(CloseOutlined);
export const CloseSOutlinedIcon = /* @__PURE__ */ patchPallIcon(CloseSOutlined);
export const CloudLFilledIcon = /* @__PURE__ */ patchPallIcon(CloudLFilled);
export const CodeLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CodeLOutlined);
export const ContactsLFilledIcon = /* @__PURE__ */ patchPallIcon(ContactsLFilled);
export const ContactsLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ContactsLOutlined);
export const CopyLOutlinedIcon = /* @__PURE__ */ patchPallIcon(CopyLOutlined);
export const CopyOutlinedIcon = /* @__PURE__ */ patchPallIcon(CopyOutlined);
export const CreateTeamSOutlinedIcon = /* @__PURE__ */ patchPallIcon(CreateTeamSOutlined);
export const DeleteLOutlinedIcon = /* @__PURE__ */ patchPallIcon(DeleteLOutlined);
export const DividerLOutlinedIcon = /* @__PURE__ */ patchPallIcon(DividerLOutlined);
export const DownArrowLOutlinedIcon = /* @__PURE__ */ patchPallIcon(DownArrowLOutlined);
export const DownArrowOutlinedIcon = /* @__PURE__ */ patchPallIcon(DownArrowOutlined);
export const DropDownArrowDownOutlinedIcon =
  /* @__PURE__ */ patchPallIcon(DropDownArrowDownOutlined);
export const EditFilledIcon = /* @__PURE__ */ patchPallIcon(EditFilled);
export const EditLOutlinedIcon = /* @__PURE__ */ patchPallIcon(EditLOutlined);
export const EmailGroupLFilledIcon = /* @__PURE__ */ patchPallIcon(EmailGroupLFilled);
export const EmailGroupLOutlinedIcon = /* @__PURE__ */ patchPallIcon(EmailGroupLOutlined);
export const EmojiLOutlinedIcon = /* @__PURE__ */ patchPallIcon(EmojiLOutlined);
export const ErrorFilledIcon = /* @__PURE__ */ patchPallIcon(ErrorFilled);
export const ErrorLFilledIcon = /* @__PURE__ */ patchPallIcon(ErrorLFilled);
export const ErrorLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ErrorLOutlined);
export const EventFilledIcon = /* @__PURE__ */ patchPallIcon(EventFilled);
export const FilterLOutlinedIcon = /* @__PURE__ */ patchPallIcon(FilterLOutlined);
export const FolderLOutlinedIcon = /* @__PURE__ */ patchPallIcon(FolderLOutlined);
export const FollowLFilledIcon = /* @__PURE__ */ patchPallIcon(FollowLFilled);
export const FollowLOutlinedIcon = /* @__PURE__ */ patchPallIcon(FollowLOutlined);
export const FormatPainterLOutlinedIcon = /* @__PURE__ */ patchPallIcon(FormatPainterLOutlined);
export const GlobalTranslateLOutlinedIcon = /* @__PURE__ */ patchPallIcon(GlobalTranslateLOutlined);
export const HelpLFilledIcon = /* @__PURE__ */ patchPallIcon(HelpLFilled);
export const HighlightLOutlinedIcon = /* @__PURE__ */ patchPallIcon(HighlightLOutlined);
export const ImageLightFilledIcon = /* @__PURE__ */ patchPallIcon(ImageLightFilled);
export const InboxLOutlinedIcon = /* @__PURE__ */ patchPallIcon(InboxLOutlined);
export const IncreaseIndentLOutlinedIcon = /* @__PURE__ */ patchPallIcon(IncreaseIndentLOutlined);
export const IndentLOutlinedIcon = /* @__PURE__ */ patchPallIcon(IndentLOutlined);
export const InformationThereLOutlinedIcon =
  /* @__PURE__ */ patchPallIcon(InformationThereLOutlined);
export const InformationThereOutlinedIcon = /* @__PURE__ */ patchPallIcon(InformationThereOutlined);
export const ItalicLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ItalicLOutlined);
export const LeftArrowLOutlinedIcon = /* @__PURE__ */ patchPallIcon(LeftArrowLOutlined);
export const LeftArrowOutlinedIcon = /* @__PURE__ */ patchPallIcon(LeftArrowOutlined);
export const LineHeightLOutlinedIcon = /* @__PURE__ */ patchPallIcon(LineHeightLOutlined);
export const LinkLOutlinedIcon = /* @__PURE__ */ patchPallIcon(LinkLOutlined);
export const LockLOutlinedIcon = /* @__PURE__ */ patchPallIcon(LockLOutlined);
export const MailFilledIcon = /* @__PURE__ */ patchPallIcon(MailFilled);
export const MailLOutlinedIcon = /* @__PURE__ */ patchPallIcon(MailLOutlined);
export const MailOutlinedIcon = /* @__PURE__ */ patchPallIcon(MailOutlined);
export const MeLOutlinedIcon = /* @__PURE__ */ patchPallIcon(MeLOutlined);
export const MeSOutlinedIcon = /* @__PURE__ */ patchPallIcon(MeSOutlined);
export const MessageOutlinedIcon = /* @__PURE__ */ patchPallIcon(MessageOutlined);
export const MoreLOutlinedIcon = /* @__PURE__ */ patchPallIcon(MoreLOutlined);
export const MoreOutlinedIcon = /* @__PURE__ */ patchPallIcon(MoreOutlined);
export const OrderListLOutlinedIcon = /* @__PURE__ */ patchPallIcon(OrderListLOutlined);
export const PDFLightFilledIcon = /* @__PURE__ */ patchPallIcon(PDFLightFilled);
export const PasteLOutlinedIcon = /* @__PURE__ */ patchPallIcon(PasteLOutlined);
export const PictureLOutlinedIcon = /* @__PURE__ */ patchPallIcon(PictureLOutlined);
export const PinUpFilledIcon = /* @__PURE__ */ patchPallIcon(PinUpFilled);
export const QuoteLOutlinedIcon = /* @__PURE__ */ patchPallIcon(QuoteLOutlined);
export const ReadEmailFilledIcon = /* @__PURE__ */ patchPallIcon(ReadEmailFilled);
export const ReadEmailLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ReadEmailLOutlined);
export const RecentlyUsedLOutlinedIcon = /* @__PURE__ */ patchPallIcon(RecentlyUsedLOutlined);
export const RecoverLOutlinedIcon = /* @__PURE__ */ patchPallIcon(RecoverLOutlined);
export const RedoLOutlinedIcon = /* @__PURE__ */ patchPallIcon(RedoLOutlined);
export const ReduceIndentLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ReduceIndentLOutlined);
export const ReplacePictureLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ReplacePictureLOutlined);
export const RightArrowOutlinedIcon = /* @__PURE__ */ patchPallIcon(RightArrowOutlined);
export const RightArrowSOutlinedIcon = /* @__PURE__ */ patchPallIcon(RightArrowSOutlined);
export const SaveAsDraftLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SaveAsDraftLOutlined);
export const SearchDriveLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SearchDriveLOutlined);
export const SearchDriveOutlinedIcon = /* @__PURE__ */ patchPallIcon(SearchDriveOutlined);
export const SearchFileLFilledIcon = /* @__PURE__ */ patchPallIcon(SearchFileLFilled);
export const SearchOutlinedIcon = /* @__PURE__ */ patchPallIcon(SearchOutlined);
export const SendLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SendLOutlined);
export const SendMailOutlinedIcon = /* @__PURE__ */ patchPallIcon(SendMailOutlined);
export const SendOutlinedIcon = /* @__PURE__ */ patchPallIcon(SendOutlined);
export const SettingLFilledIcon = /* @__PURE__ */ patchPallIcon(SettingLFilled);
export const SheetLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SheetLOutlined);
export const SmallArrowDownLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SmallArrowDownLOutlined);
export const SmallDownArrowLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SmallDownArrowLOutlined);
export const SortTwoLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SortTwoLOutlined);
export const SortUpLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SortUpLOutlined);
export const SpinLoadingOutlinedIcon = /* @__PURE__ */ patchPallIcon(SpinLoadingOutlined);
export const StorageFilledIcon = /* @__PURE__ */ patchPallIcon(StorageFilled);
export const StrikethroughLOutlinedIcon = /* @__PURE__ */ patchPallIcon(StrikethroughLOutlined);
export const SubscriptLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SubscriptLOutlined);
export const SuperscriptLOutlinedIcon = /* @__PURE__ */ patchPallIcon(SuperscriptLOutlined);
export const TagAIFilledIcon = /* @__PURE__ */ patchPallIcon(TagAIFilled);
export const TagAIOutlinedIcon = /* @__PURE__ */ patchPallIcon(TagAIOutlined);
export const TagsLFilledIcon = /* @__PURE__ */ patchPallIcon(TagsLFilled);
export const TagsLOutlinedIcon = /* @__PURE__ */ patchPallIcon(TagsLOutlined);
export const TaskLOutlinedIcon = /* @__PURE__ */ patchPallIcon(TaskLOutlined);
export const TextColorLOutlinedIcon = /* @__PURE__ */ patchPallIcon(TextColorLOutlined);
export const ToDoLOutlinedIcon = /* @__PURE__ */ patchPallIcon(ToDoLOutlined);
export const UnderlineLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UnderlineLOutlined);
export const UndoLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UndoLOutlined);
export const UnlinkLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UnlinkLOutlined);
export const UnorderListLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UnorderListLOutlined);
export const UpArrowOutlinedIcon = /* @__PURE__ */ patchPallIcon(UpArrowOutlined);
export const UpgradeLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UpgradeLOutlined);
export const UploadOneLOutlinedIcon = /* @__PURE__ */ patchPallIcon(UploadOneLOutlined);
export const VerticalAlignBottomOutlinedIcon = /* @__PURE__ */ patchPallIcon(
  VerticalAlignBottomOutlined,
);
export const VerticalAlignMiddleOutlinedIcon = /* @__PURE__ */ patchPallIcon(
  VerticalAlignMiddleOutlined,
);
export const VerticalAlignTopOutlinedIcon = /* @__PURE__ */ patchPallIcon(VerticalAlignTopOutlined);
export const VisibilityOutlinedIcon = /* @__PURE__ */ patchPallIcon(VisibilityOutlined);
export const WarningLOutlinedIcon = /* @__PURE__ */ patchPallIcon(WarningLOutlined);
