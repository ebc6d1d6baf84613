import { createHash, randomUUID } from 'node:crypto';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Disk } from '../disk';

/** What an uploader says of a file. */
export interface Description {
  name: string;
  contentType: string;
  cacheControl?: string;
  metadata?: Record<string, string>;
}

export interface StoredFile extends Description {
  size: number;
  md5Hash: string;
  timeCreated: string;
  /** Whoever knows it may download the file. */
  token: string;
  /** The name of its bytes on disk. A client's path never gets there. */
  blob: string;
}

/** What is kept of one, so that its name stays its owner's. */
type DeletedFile = Pick<StoredFile, 'size' | 'contentType' | 'metadata'>;

/** The stored files of all projects: descriptions in SQLite, bytes in `folder`, or in memory without one. */
export class Files {
  private readonly inMemory = new Map<string, Buffer>();

  constructor(
    private readonly disk: Disk,
    private readonly folder?: string,
  ) {
    disk.exec('CREATE TABLE IF NOT EXISTS file (project TEXT, name TEXT, record TEXT NOT NULL, PRIMARY KEY (project, name))');
  }

  /** Stores a file and gives its address. The address names no host, so it works on every device that reaches this cloud. */
  async put(project: string, name: string, content: Buffer | string, contentType: string, metadata?: Record<string, string>) {
    const { token } = await this.store(project, { name, contentType, metadata }, Buffer.from(content));
    return `/v0/b/${project}/o/${encodeURIComponent(name)}?alt=media&token=${token}`;
  }

  /** The bytes are on disk before the description names them, so a crash leaves the old file or the new one. */
  async store(project: string, description: Description, bytes: Buffer): Promise<StoredFile> {
    const file = {
      ...description,
      size: bytes.length,
      md5Hash: createHash('md5').update(bytes).digest('base64'),
      timeCreated: new Date().toISOString(),
      token: randomUUID(),
      blob: randomUUID(),
    };
    await this.writeBlob(file.blob, bytes);
    const replaced = this.get(project, file.name);
    this.disk.prepare('INSERT OR REPLACE INTO file VALUES (?, ?, ?)').run([project, file.name, JSON.stringify(file)]);
    if (replaced) await this.removeBlob(replaced.blob);
    return file;
  }

  get(project: string, name: string): StoredFile | undefined {
    const file = this.lastUnder(project, name);
    return file && 'blob' in file ? file : undefined;
  }

  /** Also a deleted file: documents may still show whatever has its name. */
  lastUnder(project: string, name: string): StoredFile | DeletedFile | undefined {
    const row = this.disk.prepare('SELECT record FROM file WHERE project = ? AND name = ?').get([project, name]);
    return row ? (JSON.parse((row as { record: string }).record) as StoredFile | DeletedFile) : undefined;
  }

  async read({ blob }: StoredFile): Promise<Buffer> {
    return this.inMemory.get(blob) ?? readFile(join(this.folder ?? '', blob));
  }

  async delete(project: string, name: string) {
    const file = this.get(project, name);
    if (!file) return;
    const { size, contentType, metadata }: DeletedFile = file;
    const record = JSON.stringify({ size, contentType, metadata });
    this.disk.prepare('UPDATE file SET record = ? WHERE project = ? AND name = ?').run([record, project, name]);
    await this.removeBlob(file.blob);
  }

  private async writeBlob(blob: string, bytes: Buffer) {
    if (!this.folder) return void this.inMemory.set(blob, bytes);
    await mkdir(this.folder, { recursive: true });
    await writeFile(join(this.folder, blob), bytes, { flush: true });
  }

  private async removeBlob(blob: string) {
    if (this.folder) await rm(join(this.folder, blob), { force: true });
    this.inMemory.delete(blob);
  }
}
