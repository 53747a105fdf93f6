import {
  AppendixLOutlinedIcon,
  ApprovalLOutlinedIcon,
  AttachmentIcon,
  AuditIcon,
  SearchDriveLOutlinedIcon,
  SearchDriveOutlinedIcon,
  TagsLFilledIcon,
} from 'corvane-component';
import { MailNavType } from 'corvane-interface';
import type { NavigationTreeNode } from '../model/treeNode.ts';
import { getMailNavIcon, getMailNavIconV2 } from '../navIcons.ts';
import type { NavigationSize } from './rowParts.ts';

const functionIcons = {
  searchAttachment: { v1: SearchDriveOutlinedIcon, v2: SearchDriveLOutlinedIcon },
  largeAttachment: { v1: AttachmentIcon, v2: AppendixLOutlinedIcon },
  mailAudit: { v1: AuditIcon, v2: ApprovalLOutlinedIcon },
};

/** A tag's icon has the tag's colour; the others inherit theirs from the row. */
export function NodeIcon({
  node: { functionId, domain, item, section },
  size,
  isLayoutV1,
}: {
  node: NavigationTreeNode;
  size: NavigationSize;
  isLayoutV1: boolean;
}) {
  if (functionId) {
    const Icon = functionIcons[functionId][isLayoutV1 ? 'v1' : 'v2'];
    return <Icon size={size === 'small' ? 16 : 20} />;
  }
  if (!domain) return null;
  const tag = item?.type === MailNavType.Tag ? item : undefined;
  const Icon = (isLayoutV1 ? getMailNavIcon : getMailNavIconV2)(
    section === 'pop' ? domain : { ...domain, defaultTagIcon: TagsLFilledIcon, ai: tag?.ai },
  );
  const style = tag?.color ? { color: tag.color } : undefined;
  return Icon ? <Icon size={size === 'small' ? 16 : 18} style={style} /> : null;
}
