import { createMixin } from '../../class/Mixin.ts';
import { Deferred } from '../../deferred/Deferred.ts';
import { AsynField, type AsynFieldMembers } from '../../form/AsynField.ts';
import type { FieldMembers } from '../../form/Field.ts';
import type { Editor } from '../types.ts';

export interface EditorAsynFieldMembers extends AsynFieldMembers {
  /** Makes the field's operations wait for this work too. Work that fails counts as finished. */
  appendEditorWorkingDeferred(work: unknown): Deferred<unknown>;
}

const workByEditor = new WeakMap<object, Deferred<unknown>>();

/** For an editor in a form: the field's operations wait until the editor is ready. */
export const EditorAsynField = createMixin<EditorAsynFieldMembers, Editor & FieldMembers>({
  mixinName: 'EditorAsynField',

  initialize() {
    AsynField.initialize?.call(this);
    this.waitForEditorReady().then(() => this.on('ChangeLevel', () => this.makeDirty()));
  },

  dispose() {
    workByEditor.delete(this);
    AsynField.dispose?.call(this);
  },

  members: {
    ...AsynField.members,

    waitForFieldReady() {
      return workByEditor.get(this) ?? this.waitForEditorReady();
    },

    appendEditorWorkingDeferred(work) {
      const earlier = Deferred.when(this.waitForFieldReady());
      const finished = Deferred.when(work).always(() => undefined);
      const working = earlier.then(() => finished);
      workByEditor.set(this, working);
      this.fire('AppendEditorWorkingDeferred', working);
      return working;
    },
  },
});
