export function createPendingUploads() {
  const tasks = new Set<Promise<unknown>>();
  return {
    add(task: Promise<unknown>) {
      const settled: Promise<unknown> = Promise.allSettled([task]).then(() =>
        tasks.delete(settled),
      );
      tasks.add(settled);
    },
    isPending: () => tasks.size > 0,
    /** Also waits for the tasks that are added in the meantime. */
    async wait() {
      while (tasks.size > 0) await Promise.all(tasks);
    },
  };
}

export type PendingUploads = ReturnType<typeof createPendingUploads>;
