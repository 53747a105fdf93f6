/** A repeatable source of choices for random tests. */
export interface Random {
  below(limit: number): number;
  pick<Item>(items: readonly Item[]): Item;
}

export function createRandom(seed: number): Random {
  let state = seed * 2654435761;
  const below = (limit: number) => {
    state = Math.imul(state ^ (state >>> 15), state | 1);
    state ^= state + Math.imul(state ^ (state >>> 7), state | 61);
    return ((state ^ (state >>> 14)) >>> 0) % Math.max(limit, 1);
  };
  return {
    below,
    pick: (items) => items[below(items.length)] as (typeof items)[number],
  };
}

/** For runs with many seeds, in milliseconds. */
export const timeout = 3_600_000;

// More seeds find rarer faults: OSTRAND_SEEDS=5000 npm test -- packages/quintel-ostrand
export function forEachSeed(usualCount: number, run: (random: Random) => void): void {
  const count = Number(process.env.OSTRAND_SEEDS ?? usualCount);
  for (let seed = 1; seed <= count; seed += 1) {
    try {
      run(createRandom(seed));
    } catch (error) {
      throw new Error(`Seed ${seed} failed: ${error}`, { cause: error });
    }
  }
}
