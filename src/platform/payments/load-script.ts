const loading = new Map<string, Promise<void>>();

/** Runs a vendor's script once. One that could not be fetched is tried again when it is next needed. */
export function loadScript(src: string): Promise<void> {
  const loaded =
    loading.get(src) ??
    new Promise<void>((resolve, reject) => {
      const script = Object.assign(document.createElement('script'), { src });
      script.addEventListener('load', () => resolve());
      script.addEventListener('error', () => {
        loading.delete(src);
        script.remove();
        reject(new Error(`${src} could not be loaded.`));
      });
      document.head.append(script);
    });
  loading.set(src, loaded);
  return loaded;
}
