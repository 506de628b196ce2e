// The Linux build of WebKit can't open the app's files synchronously (`createSyncAccessHandle`), although Safari can
// since version 15.2. This script adds the missing function to the app's workers. It keeps the content of open files in
// memory, and writes it with the functions that this build has. Messages of a worker wait until that is done.
(() => {
  const files = FileSystemFileHandle.prototype;
  const { getFile, move } = files;
  const answer = self.postMessage.bind(self);

  const writing = new Set();
  const whenWritten = async () => {
    while (writing.size) await Promise.all(writing);
  };
  const toBytes = (data) =>
    ArrayBuffer.isView(data) ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength) : new Uint8Array(data);

  class SyncAccessHandle {
    position = 0;

    constructor(file, content) {
      this.file = file;
      this.memory = content;
      this.size = content.length;
    }

    getSize() {
      return this.size;
    }

    read(target, { at = this.position } = {}) {
      const bytes = toBytes(target);
      const found = this.memory.subarray(at, Math.min(at + bytes.length, this.size));
      bytes.set(found);
      this.position = at + found.length;
      return found.length;
    }

    write(data, { at = this.position } = {}) {
      const bytes = toBytes(data);
      if (at + bytes.length > this.size) this.truncate(at + bytes.length);
      this.memory.set(bytes, at);
      this.position = at + bytes.length;
      this.writeBack();
      return bytes.length;
    }

    truncate(size) {
      if (size > this.memory.length) {
        const { memory } = this;
        this.memory = new Uint8Array(Math.max(size, memory.length * 2));
        this.memory.set(memory.subarray(0, this.size));
      }
      // if the file gets longer again later, the part after the current end must be empty
      this.memory.fill(0, Math.min(size, this.size));
      this.size = size;
      this.writeBack();
    }

    flush() {}
    close() {}

    writeBack() {
      this.changed = true;
      if (this.isWriting) return;
      this.isWriting = true;
      const done = this.writeWhileChanged().finally(() => {
        this.isWriting = false;
        writing.delete(done);
      });
      writing.add(done);
    }

    async writeWhileChanged() {
      while (this.changed) {
        // waits for the end of the current task, so that all its changes are written together
        await undefined;
        this.changed = false;
        const target = await this.file.createWritable();
        await target.write(this.memory.slice(0, this.size));
        await target.close();
      }
    }
  }

  Object.assign(files, {
    async createSyncAccessHandle() {
      return new SyncAccessHandle(this, new Uint8Array(await (await this.getFile()).arrayBuffer()));
    },
    async getFile() {
      await whenWritten();
      return getFile.call(this);
    },
    async move(...target) {
      await whenWritten();
      return move.apply(this, target);
    },
  });

  let answers = Promise.resolve();
  self.postMessage = (...message) => {
    answers = answers.then(whenWritten).then(() => answer(...message));
  };
})();
