import { VersionMutex } from 'corvane-utils';
import { useCallback, useState } from 'react';

type RaceRequest<Param, Outcome> = {
  request: (param: Param) => Promise<Outcome>;
  /** Calls race only with calls of the same key; without it all calls race. */
  getRequestUniqueKey?: (param: Param) => string | number;
  callback: (response: Outcome) => void;
};

const sharedKey = Symbol('shared race key');

/** Runs a request so that only the response of the latest call with the same key is used. */
export function useRaceRequest<Param, Outcome>({
  request,
  getRequestUniqueKey,
  callback,
}: RaceRequest<Param, Outcome>) {
  const [races] = useState(() => new Map<string | symbol, VersionMutex>());

  return useCallback(
    async (param: Param): Promise<void> => {
      const key = getRequestUniqueKey ? String(getRequestUniqueKey(param)) : sharedKey;
      const race = races.get(key) ?? new VersionMutex();
      races.set(key, race);
      const ticket = race.update();
      const response = await request(param);
      if (!ticket.isExpired()) callback(response);
    },
    [races, request, getRequestUniqueKey, callback],
  );
}
