import type { ComposeEventReactiveModel } from 'corvane-core-sdk';
import { uniqueByEmail } from 'corvane-spec';
import { useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { searchParticipants } from '../freeBusy/useParticipantSuggestions.ts';
import type { EventBody } from './useEventBody.ts';

/**
 * For a room that was typed and left before any were offered. Its name is a part of the location unless the
 * search finds that room, which may take long or fail.
 */
export function useTypedRooms(model: ComposeEventReactiveModel, body: EventBody) {
  const sdk = useCoreSDK();
  const searches = useRef(new Set<Promise<void>>()).current;
  /** The names that are in front of the user's own location. */
  const added = useRef<{ names: string[]; own: string }>({ names: [], own: '' });

  // In front, as the link of an online meeting ends with a blank.
  const join = (names: readonly string[], own: string) =>
    [...names, own].filter(Boolean).join(listSeparator());

  function addToLocation(name: string): string {
    const { location } = model.value.eventData;
    return location.includes(name) ? location : join([name], location);
  }

  /** Leaves a location alone that the user has changed since. */
  function removeFrom(location: string, name: string): string {
    const { names, own } = added.current;
    if (location !== join(names, own)) return location;
    added.current.names = names.filter((one) => one !== name);
    return join(added.current.names, own);
  }

  async function enter(name: string): Promise<void> {
    const { location } = model.value.eventData;
    const { names, own } = added.current;
    if (location !== join(names, own)) added.current = { names: [], own: location };
    if (!location.includes(name)) added.current.names.unshift(name);
    model.setLocation(addToLocation(name));
    const { suggestions } = await searchParticipants(sdk, 'rooms', name);
    const isNamed = ({ displayName = '' }) => displayName.toLowerCase() === name.toLowerCase();
    const room = suggestions.find(isNamed);
    // Whoever has removed the name wants no room.
    if (!room || !model.value.eventData.location.includes(name)) return;
    model.setMeetingRooms(uniqueByEmail([...model.value.eventData.meetingRooms, room]));
    await body.rewrite((texts) => ({ ...texts, location: removeFrom(texts.location, name) }));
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
