const pending = new Set<object>();

/**
 * Calls a file or folder handle. When a handle is garbage-collected while it works, the browser never settles the promise: each call
 * has to keep its handle alive.
 */
export async function ask<Handle extends FileSystemHandle, T>(handle: Handle, call: (handle: Handle) => Promise<T>): Promise<T> {
  const hold = { handle };
  pending.add(hold);
  try {
    return await call(handle);
  } finally {
    pending.delete(hold);
  }
}
