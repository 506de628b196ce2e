// This build of WebKit lacks the synchronous handles of private files, which Safari has had since 15.2. With this
// script before them, the app's workers have handles that keep the content in memory. It is written back in the way
// that this build does support, before the worker says anything more.
(() => {
  const files = FileSystemFileHandle.prototype;
  const { getFile, move } = files;
  const answer = self.postMessage.bind(self);

  const writing = new Set();
  const whenWritten = async () => { while (writing.size) await Promise.all(writing); };
  const toBytes = (data) => (
    ArrayBuffer.isView(data) ? new Uint8Array(data.buffer, data.byteOffset, data.byteLength) : new Uint8Array(data)
  );

  class SyncAccessHandle {
    position = 0;

    constructor(file, content) {
      this.file = file;
      this.memory = content;
      this.size = content.length;
    }

    getSize() { return this.size; }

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
      this.memory.fill(0, Math.min(size, this.size)); // what comes to lie between the old end and a later one is empty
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
        await undefined; // what the worker does in one go is written at once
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
