/*
 * Ties the choice in the meeting select to the event's model, the server and the event's texts.
 * `onChange` leads to `create`, `unlink` or a mere note that no meeting is wanted. `create`
 * reports its start and its end to the model, and rewrites the texts after a success. `unlink`
 * clears the model first, then the texts, and may need a lookup to find the link.
 */
import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { getOnlineMeeting } from './getOnlineMeeting.ts';
import {
  buildOnlineMeetingContent,
  type EventTexts,
  removeOnlineMeetingContent,
} from './invitationBlock.ts';
import { calendarOnlineMeetingActions, useMeetingProviders } from './useMeetingProviders.ts';

/**
 * Shares the select's values with the provider keys, so no provider may have this key.
 */
export const noMeetingOption = 'NONE';

export type OnlineMeeting = ReturnType<typeof useOnlineMeeting>;

/** Creates and removes an event's online meeting. `rewrite` changes its body and location. */
export function useOnlineMeeting(
  model: ComposeEventReactiveModel,
  rewrite: (change: (texts: EventTexts) => EventTexts) => Promise<void>,
) {
  const { requestClient } = useCoreSDK().deps;
  const providers = useMeetingProviders();
  const [choice, setChoice] = useState<{
    model: ComposeEventReactiveModel;
    isNoMeetingSelected: boolean;
    failure?: { error: BasicError; provider: string };
  }>();
  // A choice made for another model is ignored, so the hook needs no reset when the event changes.
  const { isNoMeetingSelected, failure } = choice?.model === model ? choice : {};
  const { onlineMeeting } = model.value.eventData;
  const hasAssociatedMeeting = Boolean(onlineMeeting);
  // Undefined both without a meeting and when the meeting is an error, though
  // `hasAssociatedMeeting` is true for the error.
  const meta = onlineMeeting?.isOk() ? onlineMeeting.value : undefined;

  async function create(provider: string): Promise<void> {
    const definition = providers.availableMeetingProviders.find(
      (each) => each.provider === provider,
    );
    const input = definition && model.beginOnlineMeetingCreation(provider);
    if (!definition || !input?.isOk()) return;
    // Also clears the failure of an earlier attempt.
    setChoice({ model, isNoMeetingSelected: false });
    const actions = calendarOnlineMeetingActions[definition.provider];
    const created = await actions.create(requestClient, input.value);
    // Called after a failure too, with undefined, so that each creation that was begun is also
    // finished.
    const finished = model.finishOnlineMeetingCreation(created.isOk() ? created.value : undefined);
    // The request's error comes first; otherwise the model can still turn the result down.
    const outcome = created.isErr() ? created : finished;
    if (outcome.isErr()) {
      setChoice({ model, isNoMeetingSelected: false, failure: { error: outcome.value, provider } });
      return;
    }
    const meeting = model.value.onlineMeetingContent;
    await rewrite((texts) => buildOnlineMeetingContent({ ...texts, meeting }));
  }

  async function unlink(): Promise<void> {
    // Read before the model drops the meeting. `meta` comes from the render, so it outlives the
    // removal as well.
    const joinUrl = model.value.onlineMeetingContent?.joinUrl;
    model.removeOnlineMeeting();
    await rewrite((texts) => removeOnlineMeetingContent({ ...texts, joinUrl }));
    if (joinUrl || !meta) return;
    // The link of a saved meeting may be in the location even though its block is gone.
    const found = await getOnlineMeeting({ requestClient, input: meta });
    if (found.isErr()) return;
    // Read after the wait, to keep what was typed into the location meanwhile.
    const { location } = model.value.eventData;
    const texts = { body: '', location, joinUrl: found.value.joinUrl };
    model.setLocation(removeOnlineMeetingContent(texts).location);
  }

  // A provider is ignored while the event has a meeting: that one has to be removed first.
  function onChange(value: string): void {
    if (value !== noMeetingOption) {
      if (value && !hasAssociatedMeeting) void create(value);
    } else if (hasAssociatedMeeting) {
      void unlink();
    } else {
      setChoice({ model, isNoMeetingSelected: true });
    }
  }

  // Null stands for no meeting and selects that option; undefined leaves the select on its
  // placeholder.
  const isNone = isNoMeetingSelected || onlineMeeting === null;
  return {
    ...providers,
    hasAssociatedMeeting,
    failure,
    create,
    selectorProps: { value: meta?.provider ?? (isNone ? noMeetingOption : undefined), onChange },
  };
}
