/*
 * Serves mail groups with administrators, approvers and requests to join or leave. Two forms of
 * the save request are parsed into one shape, so saveMailGroup handles both. Groups live in
 * call.mailGroups: a handler fetches one, checks the user's role where needed, and answers from
 * the group that a change returns, because that one holds the new state. An application is stored
 * by MailGroupApplyMailGroup, which also mails the administrators, and is taken off again by
 * MailGroupAuditMailGroupMember, which adds or removes the member if it is accepted.
 */
import {
  GatewayMailGroupAuthorityMap,
  GatewayMailGroupTypeToMailGroupMap,
  MailGroupAuthority,
  MailGroupType,
  toNumericBoolean,
} from 'corvane-interface';
import type { MailGroupMembership } from 'corvane-request-routes';
import { personToProfile } from 'corvane-spec';
import { z } from 'zod';
import { findByEmail } from '../directory/directory.ts';
import { type Call, flag, type Handlers, handler, jsonText, number } from '../handlers/Handler.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { matching, pageAfterCursor } from './lists.ts';
import type { MailGroup } from './MailGroupStore.ts';
import {
  addMembers,
  emailAddress,
  emailList,
  isAdmin,
  isMember,
  removeMembers,
  requireAdministered,
  requireFreeAddress,
  toPeople,
  withoutPeople,
} from './mailGroupRules.ts';
import { toMailGroupEntry, toMailGroupInfo, visibleApplications } from './peopleRecords.ts';
import { sendSystemMail } from './sendSystemMail.ts';

/**
 * How long members added by MailGroupAddMailGroupMembers stay out of the member lists. They belong
 * to the group at once; only listMembers waits.
 */
const memberListLagMs = 900;

const address = z.string();
/**
 * Neither field has a default, so a request must name both.
 */
const page = { offset: number.int().min(0), length: number.int().min(1).max(50) };
const groupName = z.string().trim().min(1).max(100);

/**
 * The settings arrive as JSON text beside the lists of people. The transform lifts them to the
 * same level, under the names that gatewayForm also produces. This form has no
 * memberOnlyVisibleToAdmin, so a change made with it does not mention that setting.
 */
const webMailForm = z
  .object({
    isCreate: flag,
    requestJson: jsonText(
      z.object({
        name: groupName,
        email: emailAddress,
        authority: z.enum(MailGroupAuthority),
        needApprove: z.boolean(),
        newMemberNotice: z.boolean(),
        contactShare: z.boolean(),
        memberExitNeedApprove: z.boolean(),
      }),
    ),
    mailGroupWhiteList: emailList,
    approverList: emailList,
    adminList: emailList,
  })
  .transform(({ requestJson, ...rest }) => ({ ...requestJson, ...rest }));

/**
 * Takes the gateway's names and returns those of webMailForm. Hidden is the opposite of shared, so
 * isHidden true becomes contactShare false. A policy that the map does not know turns into
 * undefined and then fails the enum check, which refuses the form.
 */
const gatewayForm = z
  .object({
    /** Only a new group names its type. */
    type: z.literal('STATIC').optional(),
    name: groupName,
    email: emailAddress,
    allowedSenderPolicy: z
      .string()
      .transform((policy) => GatewayMailGroupAuthorityMap[policy])
      .pipe(z.enum(MailGroupAuthority)),
    needMessageDeliveryReview: z.boolean(),
    sendMessageToNewMember: z.boolean(),
    isHidden: z.boolean(),
    requireApprovalWhenMemberLeaves: z.boolean(),
    memberOnlyVisibleToAdmin: z.boolean().default(false),
    allowedSenders: z.array(emailAddress),
    messageDeliveryReviewers: z.array(emailAddress),
    admins: z.array(emailAddress),
  })
  .transform((form) => ({
    isCreate: form.type !== undefined,
    name: form.name,
    email: form.email,
    authority: form.allowedSenderPolicy,
    needApprove: form.needMessageDeliveryReview,
    newMemberNotice: form.sendMessageToNewMember,
    contactShare: !form.isHidden,
    memberExitNeedApprove: form.requireApprovalWhenMemberLeaves,
    memberOnlyVisibleToAdmin: form.memberOnlyVisibleToAdmin,
    mailGroupWhiteList: form.allowedSenders,
    approverList: form.messageDeliveryReviewers,
    adminList: form.admins,
  }));

/** Both keys share the web-mail server's path, so the form says whether a group is new. */
function saveMailGroup(parameters: Record<string, unknown>, call: Call) {
  const form = ('requestJson' in parameters ? webMailForm : gatewayForm).parse(parameters);
  const { isCreate, email, adminList, approverList, mailGroupWhiteList, ...settings } = form;
  // The creator is put in front, so a new group may come with an empty adminList. A change uses
  // the list as sent, and an empty one is refused below.
  const admins = isCreate ? [call.mailbox.account.email, ...adminList] : adminList;
  if (admins.length === 0) {
    throw new ServiceRefusal('mailGroup.noAdmin', 'A mail group needs an administrator.');
  }
  // The address is left out of the changes because it is what identifies the group. toPeople turns
  // each list of addresses into distinct people with names.
  const changes = {
    ...settings,
    admins: toPeople(call, admins),
    approvers: toPeople(call, approverList),
    allowedSenders: toPeople(call, mailGroupWhiteList),
  };
  // Nothing is written before these checks: a new group needs a free address, an existing one
  // needs the user to be its administrator.
  if (isCreate) {
    requireFreeAddress(call, email);
    call.mailGroups.add({ ...changes, email });
  } else {
    call.mailGroups.change(requireAdministered(call, email), changes);
  }
  return {};
}

/**
 * Builds the handlers that differ only in which groups they include. Groups of type ComboGroup are
 * left out of all of them.
 */
function listHandler(includes: (group: MailGroup, call: Call) => boolean) {
  return handler(page, ({ offset, length }, call) => {
    // The filter makes a new array, so sorting does not reorder the store's own list. Sorting
    // before the cut keeps the pages consistent with each other.
    const groups = call.mailGroups
      .list()
      .filter((group) => group.type !== MailGroupType.ComboGroup && includes(group, call))
      .sort((a, b) => a.name.localeCompare(b.name));
    const dataList = groups.slice(offset, offset + length).map(toMailGroupEntry);
    return { dataList, total: groups.length };
  });
}

/**
 * Both member requests come through here, so the rule on who may see the members and the delay for
 * new ones hold for both.
 */
function listMembers(call: Call, email: string) {
  const group = call.mailGroups.require(email);
  if (group.memberOnlyVisibleToAdmin && !isAdmin(group, call)) {
    throw new ServiceRefusal('mailGroup.forbidden', 'Only administrators may see the members.');
  }
  // Members without a listedFrom count as 0 and are shown at once. One added at 10000 has 10900
  // and appears from that moment.
  return group.members.filter(({ listedFrom = 0 }) => listedFrom <= Date.now());
}

/**
 * The answer to both applying and deciding. Pass the group that the last change returned, or the
 * count and the applications will be out of date. memberNumber also counts members that
 * listMembers does not show yet.
 */
function toMembership(group: MailGroup, call: Call): { data: MailGroupMembership } {
  const applyList = visibleApplications(group, call).map(({ isExit, time, ...person }) => ({
    ...personToProfile(person),
    id: person.email,
    applyTime: time,
    clientExtraInfo: { isExit: toNumericBoolean(isExit) },
  }));
  return {
    data: {
      displayEmail: group.email,
      memberNumber: group.members.length,
      applyList,
      clientExtraInfo: { isMember: isMember(group, call) },
    },
  };
}

export const mailGroupHandlers: Handlers = {
  MailGroupGetOrganizationMailGroupList: listHandler(({ contactShare }) => contactShare),
  MailGroupGetJoinedMailGroupList: listHandler(isMember),
  MailGroupGetMyManagementMailGroupList: listHandler(isAdmin),
  MailGroupCreateMailGroup: saveMailGroup,
  MailGroupUpdateMailGroup: saveMailGroup,

  MailGroupSearchMailGroups: handler(
    {
      keyword: z.string().min(1),
      size: number.int().min(1).max(100),
      types: z.array(z.enum(['STATIC', 'DEPARTMENT', 'DYNAMIC', 'USERGROUP'])).optional(),
      cursor: z.string().optional(),
    },
    ({ keyword, types, ...position }, call) => {
      // Without types, no type is filtered out; an empty array of types matches nothing.
      const wanted = types?.map((type) => GatewayMailGroupTypeToMailGroupMap[type]);
      // A group that is not shared is found only by its administrators. An ordinary member does
      // not find it here.
      const found = matching(call.mailGroups.list(), keyword).filter(
        (group) =>
          (group.contactShare || isAdmin(group, call)) && (!wanted || wanted.includes(group.type)),
      );
      const { items, ...paging } = pageAfterCursor(found, position);
      return { groups: items.map(toMailGroupEntry), ...paging };
    },
  ),

  MailGroupGetMailGroupInfo: handler({ address, loginEmail: z.string() }, ({ address }, call) =>
    toMailGroupInfo(call.mailGroups.require(address), call),
  ),

  MailGroupGetAllMailGroupAdminsAndApprovers: handler({ address }, ({ address }, call) => {
    const { admins, approvers } = call.mailGroups.require(address);
    return { admins: admins.map(personToProfile), approvers: approvers.map(personToProfile) };
  }),

  MailGroupGetMailGroupWhiteList: handler({ address }, ({ address }, call) => ({
    dataList: requireAdministered(call, address).allowedSenders.map(personToProfile),
  })),

  MailGroupGetMailGroupMembers: handler(
    { ...page, query: jsonText(z.object({ email: z.string() })) },
    ({ query, offset, length }, call) => {
      // Members are filtered before the page is cut, so total counts only those who may be shown.
      const members = listMembers(call, query.email);
      const dataList = members.slice(offset, offset + length).map(personToProfile);
      return { dataList, total: members.length };
    },
  ),

  GetMemberByMailGroup: handler({ address, email: z.string() }, ({ address, email }, call) => ({
    dataList: matching(listMembers(call, address), email).map(personToProfile),
  })),

  MailGroupAddMailGroupMembers: handler(
    { address, mailGroupMembers: emailList },
    ({ address, mailGroupMembers }, call) => {
      const group = requireAdministered(call, address);
      // The time is passed on as listedFrom, which addMembers stores with each new member.
      addMembers(call, group, mailGroupMembers, Date.now() + memberListLagMs);
      return {};
    },
  ),

  MailGroupRemoveMailGroupMembers: handler(
    { address, mailGroupMembers: emailList },
    ({ address, mailGroupMembers }, call) => {
      removeMembers(call, requireAdministered(call, address), mailGroupMembers);
      return {};
    },
  ),

  MailGroupApplyMailGroup: handler({ address, isExit: flag }, ({ address, isExit }, call) => {
    const group = call.mailGroups.require(address);
    const { email, displayName: name } = call.mailbox.account;
    // Joining needs a non-member and leaving needs a member. For a member who asks to join, true
    // !== false holds and the request is refused.
    if (isMember(group, call) !== isExit) {
      const message = isExit ? 'You are not a member.' : 'You are a member already.';
      throw new ServiceRefusal('mailGroup.wrongMembership', message);
    }
    // Only leaving can take effect at once, and only if the group does not ask for approval. A
    // request to join goes on to the administrators.
    if (isExit && !group.memberExitNeedApprove) {
      return toMembership(removeMembers(call, group, [email]), call);
    }
    for (const admin of group.admins) {
      sendSystemMail(call, admin.email, {
        subject: `${name} asks to ${isExit ? 'leave' : 'join'} ${group.name}`,
        text: `${name} (${email}) is waiting for your decision.`,
        button: {
          label: 'Review the request',
          attributes: { id: 'bodyGoMailGroup', _id: group.email },
        },
      });
    }
    const application = { email, name, isExit, time: Date.now() };
    // An earlier application from the same address is replaced, so one person has at most one
    // pending.
    const applications = [...withoutPeople(group.applications, [email]), application];
    return toMembership(call.mailGroups.change(group, { applications }), call);
  }),

  MailGroupAuditMailGroupMember: handler(
    { address, account: z.string(), isExit: flag, isAccept: flag },
    ({ address, account, isExit, isAccept }, call) => {
      const pending = requireAdministered(call, address);
      // This refuses both an account without an application and one whose application is of the
      // other kind, such as accepting an exit for someone who asked to join.
      if (findByEmail(pending.applications, account)?.isExit !== isExit) {
        throw new ServiceRefusal('mailGroup.noApplication', 'This request is no longer pending.');
      }
      // The application is taken off whatever the decision is, so it cannot be decided twice.
      const applications = withoutPeople(pending.applications, [account]);
      // Continue with the returned group, not with pending, which still lists the application.
      const group = call.mailGroups.change(pending, { applications });
      if (!isAccept) return toMembership(group, call);
      // Both functions take the same first three arguments. addMembers gets no listedFrom here, so
      // an accepted member is listed at once.
      return toMembership((isExit ? removeMembers : addMembers)(call, group, [account]), call);
    },
  ),
};
