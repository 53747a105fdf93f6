import { Deferred } from '../deferred/Deferred.ts';
import type { FileBean } from './FileBean.ts';

/** One step of an upload. It can return a deferred, whose progress reaches the bean's status. */
export type Processor<Bean extends FileBean = FileBean, Scope = unknown> = (
  this: Scope,
  bean: Bean,
) => unknown;

/**
 * Runs the processors one after another, from the bean's step on: after a failure, a second run
 * resumes at the processor that failed. The result is in the bean before the deferred settles.
 */
export function fileProcessor<Bean extends FileBean, Scope>(
  bean: Bean,
  processors: readonly Processor<Bean, Scope>[],
  scope: Scope,
): Deferred<unknown> {
  let chain: Deferred<unknown> = Deferred.createResolvedDeferred();
  for (let step = bean.getStep(); step < processors.length; step += 1) {
    chain = chain.then(() =>
      Deferred.when(processors[step]?.call(scope, bean)).then((value) => {
        if (!bean.objectDisposed) bean.setStep(step + 1);
        return value;
      }),
    );
  }
  const storeResult = (result: unknown) => {
    if (!bean.objectDisposed) bean.setResult(result);
  };
  return chain.then(
    (value) => {
      storeResult(value);
      return value;
    },
    (error) => {
      storeResult(error);
      return Deferred.createRejectedDeferred(error);
    },
  );
}
