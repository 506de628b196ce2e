const pending = new Set<object>();

/**
 * Calls a method of a file or folder handle, and keeps the handle in memory until the call has ended. If the browser
 * removed the handle from memory during the call, the promise would never settle.
 */
export async function ask<Handle extends object, T>(handle: Handle, call: (handle: Handle) => Promise<T>): Promise<T> {
  const hold = { handle };
  pending.add(hold);
  try {
    return await call(handle);
  } finally {
    pending.delete(hold);
  }
}
