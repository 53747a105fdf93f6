import x11, { type XClient } from 'x11';

const atomNames = [
  'CARDINAL',
  'STRING',
  'WINDOW',
  'WM_CHANGE_STATE',
  'WM_CLASS',
  'WM_TRANSIENT_FOR',
  '_MOTIF_WM_HINTS',
  '_NET_ACTIVE_WINDOW',
  '_NET_WM_ICON',
  '_NET_WM_MOVERESIZE',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WM_STATE_HIDDEN',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
] as const;
type AtomName = (typeof atomNames)[number];

/** A connection to the X display, on which every window of the application appears. */
export class XDisplay {
  readonly client: XClient;
  readonly root: number;
  readonly atoms: Readonly<Record<AtomName, number>>;

  private constructor(client: XClient, root: number, atoms: Record<AtomName, number>) {
    this.client = client;
    this.root = root;
    this.atoms = atoms;
  }

  /** Fails when no display responds. */
  static async connect(display: string): Promise<XDisplay> {
    const { client, screen } = await new Promise<Parameters<XConnected>[1]>((resolve, reject) => {
      x11.createClient({ display, disableBigRequests: true, shm: false }, (error, connection) =>
        error ? reject(error) : resolve(connection),
      );
    });
    const root = screen[0]?.root;
    if (root === undefined) throw new Error('The display has no screen');
    // Windows of the browser can go at any time, also between our request and its arrival.
    client.on('error', () => undefined);
    const intern = (name: AtomName) =>
      new Promise<[AtomName, number]>((resolve, reject) => {
        client.InternAtom(false, name, (error, atom) =>
          error ? reject(error) : resolve([name, atom]),
        );
      });
    const atoms = Object.fromEntries(await Promise.all(atomNames.map(intern)));
    return new XDisplay(client, root, atoms as Record<AtomName, number>);
  }

  /** The windows that lie in a window; none where it is missing. */
  getChildren(window: number): Promise<readonly number[]> {
    return new Promise((resolve) => {
      this.client.QueryTree(window, (error, tree) => {
        resolve(error ? [] : tree.children);
        return true;
      });
    });
  }

  /** The content of a window's property; empty where window or property are missing. */
  getProperty(window: number, property: AtomName): Promise<Buffer> {
    return new Promise((resolve) => {
      this.client.GetProperty(0, window, this.atoms[property], 0, 0, 1024, (error, value) => {
        resolve(error ? Buffer.alloc(0) : value.data);
        return true;
      });
    });
  }

  setText(window: number, property: AtomName, text: string): void {
    const { atoms, client } = this;
    client.ChangeProperty(0, window, atoms[property], atoms.STRING, 8, Buffer.from(text));
  }

  setNumbers(window: number, property: AtomName, type: AtomName, values: ArrayLike<number>): void {
    const { atoms, client } = this;
    const data = Buffer.from(Uint32Array.from(values).buffer);
    client.ChangeProperty(0, window, atoms[property], atoms[type], 32, data);
  }

  /** Queries the window manager for something about a window. */
  requestFromWindowManager(window: number, request: AtomName, values: readonly number[]): void {
    this.client.SendClientMessage(this.root, window, this.atoms[request], 32, values);
  }
}

type XConnected = Parameters<typeof x11.createClient>[1];
