import { ask } from '@/device/files/ask';

/** From now on, all code of this worker calls handles as `ask` does, also that of libraries. */
export function holdHandles(): void {
  hold(FileSystemDirectoryHandle.prototype, ['getDirectoryHandle', 'getFileHandle', 'removeEntry']);
  hold(FileSystemFileHandle.prototype, ['createSyncAccessHandle']);
}

function hold<Name extends string>(type: Record<Name, (...args: never[]) => Promise<unknown>>, names: Name[]): void {
  for (const name of names) {
    const call = type[name];
    type[name] = function (this: object, ...args) {
      return ask(this, () => call.apply(this, args));
    };
  }
}
