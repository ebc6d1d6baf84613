import { CloudError } from './errors';
import type { Mailer } from './functions/outside';

const PATIENCE_MS = 20_000;

/** As one text, a shop's name that holds a comma and an address would be read as the first of two senders. */
function senderOf(from: string) {
  const [, name = '', address = from] = /^"?(.*?)"? *<([^<>]+)>$/.exec(from) ?? [];
  return { name, address };
}

/** `address` is smtps://host, or smtp://host:port, which has to offer STARTTLS before it is given a password. */
export function mailerAt({ address, user, key }: { address: string; user: string; key: string }): Mailer {
  return {
    async send({ from, dest, subject, content, pictures = {} }) {
      const { createTransport } = await import('nodemailer');
      const { protocol, hostname, port } = new URL(address);
      const transport = createTransport({
        host: hostname,
        port: Number(port) || undefined,
        secure: protocol === 'smtps:',
        ...(user && { auth: { user, pass: key }, requireTLS: true }),
        connectionTimeout: PATIENCE_MS,
        socketTimeout: PATIENCE_MS,
        disableFileAccess: true,
        disableUrlAccess: true,
      });
      const attachments = Object.entries(pictures).map(([cid, png]) => ({ cid, filename: `${cid}.png`, content: png, encoding: 'base64' }));
      const mail = { from: senderOf(from), to: { name: '', address: dest }, subject, html: content, attachments };
      await transport.sendMail(mail).catch((error: unknown) => {
        console.error('The mail server did not take a mail.', String(error));
        throw new CloudError('UNAVAILABLE', 'The mail was not accepted.');
      });
    },
  };
}
