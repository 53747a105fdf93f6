/*
 * Decides who may see, change and create templates. The require functions build on one another:
 * the draft check runs the ownership check, which runs the visibility check, so a returned
 * template has passed all the earlier tests, and a failed one throws a ServiceRefusal.
 * requireCreatable stands apart, since it looks at the account's policy and not at a template.
 */
import type { Call } from '../handlers/Handler.ts';
import { readAccountPolicy } from '../mailbox/accountPolicy.ts';
import { chainOf } from '../people/Directory.ts';
import { userIdOf } from '../people/peopleRecords.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { Template } from './TemplateStore.ts';

export const isOwner = ({ mailbox }: Call, { ownerEmail }: Template) =>
  ownerEmail === mailbox.account.email;

/** A department in a template's scope includes those below it. */
export function maySee(call: Call, template: Template): boolean {
  // Ownership is settled first, so owners see their own drafts and personal templates, which the
  // check below hides from others.
  if (isOwner(call, template)) return true;
  const colleague = call.directory.find(call.mailbox.account.email);
  if (!colleague || template.isDraft || template.type === 'personal') return false;
  const { uids, depids } = template.scope;
  const departments = chainOf(call.directory.departments(), colleague.departmentId);
  return (
    uids.includes(userIdOf(colleague, call)) || departments.some(({ id }) => depids.includes(id))
  );
}

export function requireVisible(call: Call, id: string): Template {
  const template = call.mailbox.templates.find(id);
  // A hidden template gives the same refusal as an unknown id, so the answer does not reveal that
  // it exists.
  if (template && maySee(call, template)) return template;
  throw new ServiceRefusal('template.notFound', 'This template no longer exists.');
}

export function requireOwn(call: Call, id: string): Template {
  const template = requireVisible(call, id);
  if (isOwner(call, template)) return template;
  throw new ServiceRefusal('template.forbidden', 'Only its owner can change this template.');
}

export function requireDraft(call: Call, id: string): Template {
  const template = requireOwn(call, id);
  if (template.isDraft) return template;
  throw new ServiceRefusal('template.notDraft', 'A template changes only by way of a draft.');
}

export function requireCreatable({ mailbox }: Call, type: Template['type']): void {
  const { features = {} } = readAccountPolicy(mailbox);
  // The switches are compared as strings, and an absent switch restricts nothing.
  const isRestricted =
    features.enableCreatePublicTemplate === 'false' || features.publicTemplateAdminOnly === 'true';
  if (type === 'personal' || !isRestricted) return;
  throw new ServiceRefusal('template.forbidden', 'You may not create public templates.');
}
