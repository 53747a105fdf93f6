import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { uniqueByEmail } from 'corvane-spec';
import { useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { searchParticipants } from '../freeBusy/useParticipantSuggestions.ts';
import type { EventBody } from './useEventBody.ts';

/**
 * For a room that was typed and left before any were offered. Its name is a part of the location until the
 * search finds rooms, which may take long or fail.
 */
export function useTypedRooms(model: ComposeEventReactiveModel, body: EventBody) {
  const sdk = useCoreSDK();
  const searches = useRef(new Set<Promise<void>>()).current;

  function addToLocation(name: string): string {
    const { location } = model.value.eventData;
    if (location.includes(name)) return location;
    // In front, as the link of an online meeting ends with a blank.
    return [name, location].filter(Boolean).join(listSeparator());
  }

  async function enter(name: string): Promise<void> {
    const { location: before } = model.value.eventData;
    const location = addToLocation(name);
    model.setLocation(location);
    const { suggestions } = await searchParticipants(sdk, 'rooms', name);
    const isNamed = ({ displayName = '' }) => displayName.toLowerCase() === name.toLowerCase();
    const [only, other] = suggestions;
    const room = suggestions.find(isNamed) ?? (other ? undefined : only);
    // Whoever has removed the name wants no room.
    if (!only || !model.value.eventData.location.includes(name)) return;
    if (room) model.setMeetingRooms(uniqueByEmail([...model.value.eventData.meetingRooms, room]));
    if (model.value.eventData.location === location) {
      await body.rewrite((texts) => ({ ...texts, location: before }));
    }
  }

  return {
    /** Keeps a name in backups until the field is left. */
    noteTyping: (name: string) =>
      model.setUnfinishedLocation(name ? addToLocation(name) : undefined),
    enter(name: string): void {
      const search = enter(name).finally(() => searches.delete(search));
      searches.add(search);
    },
    /** Resolves once all of them have been searched for. */
    commit: () => Promise.all(searches),
  };
}
