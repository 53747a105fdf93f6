import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  CommonMethodFuncName,
  DefaultCalendarFolderId,
  QueryMimeItemsStorageTypes,
} from 'corvane-interface';
import { isSameEmail } from 'corvane-spec';
import { createKeyedQueue } from 'corvane-utils';
import { type CreationForm, CreationGuard } from '../../base/CreationGuard.ts';
import { LoadingModel, type LoadState } from '../../base/LoadingModel.ts';
import { type IsAdded, noteItems } from '../../base/noteItems.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { getCalendarStore } from '../calendarStore.ts';
import type { CalendarFolder } from '../records.ts';
import { convertRpcFolderDataToFolder, queryFolderData } from './queryFolderData.ts';

interface Folders {
  /** Absent before the first load. */
  folders?: readonly CalendarFolder[];
}

interface StoredFolders extends Folders {
  /** By id, the calendars that are being selected or deselected. Readers see that at once. */
  choices?: Readonly<Record<string, Pick<CalendarFolder, 'selected'>>>;
}

function withChoices({ choices = {}, ...value }: StoredFolders & LoadState): Folders & LoadState {
  if (Object.keys(choices).length === 0) return value;
  const folders = value.folders?.map((folder) => ({ ...folder, ...choices[folder.id] }));
  return { ...value, folders };
}

export type CalendarFolderUpdate = Pick<CalendarFolder, 'id'> &
  Partial<Pick<CalendarFolder, 'selected' | 'name' | 'color' | 'defaultSharePermission'>>;

type Deps = Pick<SdkDeps, 'requestClient' | 'getUserSettingField' | 'isDisposed'>;
type Done = Promise<EitherResult<undefined>>;

const emptyName = () =>
  err({
    code: GlobalErrCode.CALENDAR_FOLDER_NAME_EMPTY,
    reason: 'The name of new calendar folder is empty',
  });

/** The user's own calendars, and those of others that the user has added. */
export class CalendarFolderReactiveModel extends LoadingModel<StoredFolders, Folders & LoadState> {
  readonly #deps: Deps;
  readonly #runForFolder = createKeyedQueue();
  readonly #creations = new CreationGuard<{ name: string; isAdded: IsAdded }>();
  readonly #acceptances = new CreationGuard<IsAdded>();

  constructor(deps: Deps) {
    super({ initValue: { isLoading: true }, modelTransformer: withChoices });
    this.#deps = deps;
    this.followFailedWrites();
    void this.load();
  }

  override async reload(options?: { isSilence?: boolean }): Done {
    return this.#deps.isDisposed() ? ok() : super.reload(options);
  }

  async updateCalendarFolder(update: CalendarFolderUpdate): Done {
    const name = update.name?.trim();
    if (name === '') return emptyName();
    const { id, selected } = update;
    const choice = selected === undefined ? undefined : { selected };
    if (choice) this.patch({ choices: { ...this.originValue.choices, [id]: choice } });
    // Every request carries the whole folder, so it must start from the previous one's result.
    const written = await this.#runForFolder(id, () => this.#writeFolder({ ...update, name }));
    const { [id]: latest, ...choices } = this.originValue.choices ?? {};
    if (choice && latest === choice) this.patch({ choices });
    return written;
  }

  async createCalendarFolder(
    folder: Pick<CalendarFolder, 'name' | 'color' | 'selected'>,
    form?: CreationForm,
  ): Done {
    const name = folder.name.trim();
    if (name === '') return emptyName();
    const { color, selected } = folder;
    const noted = await noteItems(() => this.#listFolders());
    if (noted.isErr()) return noted;
    return this.#creations.create(this, {
      content: name,
      form,
      sent: { name, isAdded: noted.value },
      find: async (earlier) =>
        (await this.#listFolders()).applyOnOk(
          (folders) => folders.find((one) => one.name === earlier.name && earlier.isAdded(one))?.id,
        ),
      save: async (id) => {
        if (id === undefined) return this.addFolder(JSON.stringify({ name, color, selected }));
        await this.reload({ isSilence: true });
        return this.updateCalendarFolder({ id, name, color, selected });
      },
    });
  }

  /** Adds a calendar of another user. `folderId` is its id among the owner's calendars. */
  async acceptFolderShare(share: {
    owner: string;
    folderId: string;
    color: string;
    selected: boolean;
  }): Done {
    const { owner, folderId: storageFolderId, color, selected } = share;
    const storageDesc = { owner, type: QueryMimeItemsStorageTypes.Calendar };
    const noted = await noteItems(() => this.#listFolders());
    if (noted.isErr()) return noted;
    const result = await this.#acceptances.create(this, {
      content: JSON.stringify([owner, storageFolderId]),
      lookalikes: owner,
      sent: noted.value,
      find: async (isAdded) =>
        (await this.#listFolders()).applyOnOk(
          (folders) =>
            folders.find((one) => isSameEmail(one.ownerEmail, owner) && isAdded(one))?.id,
        ),
      save: async (id) =>
        id === undefined
          ? this.addFolder(
              JSON.stringify({ name: '', color, storageDesc, storageFolderId, selected }),
            )
          : ok(),
    });
    // The permission in the response is not reliable.
    if (result.isOk()) await this.reload({ isSilence: true });
    return result;
  }

  async addFolder(parameters: string): Done {
    const response = await this.#deps.requestClient.request('CalendarAddFolder', {
      ...(await getCalendarStore(this.#deps)),
      funcName: CommonMethodFuncName.CalendarCreateFolder,
      parameters,
    });
    if (response.isErr()) return response;
    const { data } = response.value;
    // The service has added it, so a failure here would make the user add it twice.
    if (!data) {
      await this.reload({ isSilence: true });
      return ok();
    }
    const added = convertRpcFolderDataToFolder(data);
    this.#changeFolders((folders) => [...folders.filter(({ id }) => id !== added.id), added]);
    return ok();
  }

  async removeCalendarFolder(folderId: string): Done {
    const store = await getCalendarStore(this.#deps);
    const response = await this.#deps.requestClient.request('CalendarRemoveFolder', {
      ...store,
      funcName: CommonMethodFuncName.CalendarRemoveFolder,
      parameters: folderId,
    });
    if (response.isOk()) this.#changeFolders((all) => all.filter(({ id }) => id !== folderId));
    return withoutValue(response);
  }

  async #writeFolder(update: CalendarFolderUpdate): Done {
    const { id, defaultSharePermission: defaultPerm } = update;
    const store = await getCalendarStore(this.#deps);
    // The request replaces the whole folder, which another device may have changed.
    const loaded = await this.fetch();
    if (loaded.isErr()) return loaded;
    const current = loaded.value.folders.find((folder) => folder.id === id);
    if (!current) {
      const code = GlobalErrCode.CALENDAR_UPDATE_FOLDER_FAILED_FOLDER_NOT_FOUND;
      return err({ code, reason: `the folderId (${id}) not exists` });
    }
    const { color = current.color, name = current.name, selected = current.selected } = update;
    const defaultSharePermission = defaultPerm ?? current.defaultSharePermission;
    const fields = { color, name, selected, defaultSharePermission };
    const keys = ['color', 'name', 'selected', 'defaultSharePermission'] as const;
    const showFields = () =>
      this.#changeFolders((all) =>
        all.map((each) => (each.id === id ? { ...each, ...fields } : each)),
      );
    if (keys.every((key) => fields[key] === current[key])) {
      showFields();
      return ok();
    }

    const shareInfo = defaultPerm && { defaultPerm };
    const response = await this.#deps.requestClient.request('CalendarUpdateFolder', {
      ...store,
      funcName: CommonMethodFuncName.CalendarUpdateFolder,
      parameters: JSON.stringify({ id, color, name, selected, shareInfo }),
    });
    if (response.isErr()) return response;
    showFields();
    return ok();
  }

  async #listFolders(): Promise<EitherResult<CalendarFolder[]>> {
    return (await this.fetch()).applyOnOk(({ folders }) => folders);
  }

  #changeFolders(change: (folders: readonly CalendarFolder[]) => CalendarFolder[]): void {
    this.commit({ folders: change(this.originValue.folders ?? []) });
  }

  protected override async fetch() {
    const userEmail = await this.#deps.getUserSettingField('email');
    const result = await queryFolderData(this.#deps, { userEmail });
    // Every start shows the default calendar, but refetching must not undo what the user has chosen.
    const isDefault = ({ id }: CalendarFolder) => id === DefaultCalendarFolderId;
    const selected = this.originValue.folders?.find(isDefault)?.selected ?? true;
    return result.applyOnOk((folders) => ({
      folders: folders.map((folder) => (isDefault(folder) ? { ...folder, selected } : folder)),
    }));
  }
}
