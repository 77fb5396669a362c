import { useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';

/** Shows a PDF in the browser's own viewer. */
export function PdfArtifactViewer({ url, fileName }: { url: string; fileName: string }) {
  const { t } = useLocale();
  const [address, setAddress] = useState<string | null>(null);
  const [isLocked, setIsLocked] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => {
    let isCurrent = true;
    let objectUrl: string | undefined;
    async function show() {
      const bytes = await readAttachmentBytes(url);
      // The viewer saves the PDF under the name in its URL, and the URL of an object has none.
      const served = import.meta.env.DEV ? undefined : await window.desktopBridge?.servePdf(bytes, fileName);
      if (!isCurrent) return;
      setIsLocked(new TextDecoder('latin1').decode(bytes).includes('/Encrypt'));
      if (served?.success && served.data) {
        setAddress(served.data);
        return;
      }
      // With this type, the browser treats the content only as a PDF, whatever the URL has returned.
      objectUrl = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }));
      setAddress(objectUrl);
    }
    show().catch(() => isCurrent && setHasFailed(true));
    return () => {
      isCurrent = false;
      if (objectUrl) URL.revokeObjectURL(objectUrl);
    };
  }, [url, fileName]);

  if (hasFailed) return <p className="qv-side-panel-note">{t('artifact.inline.error')}</p>;
  const className = isLocked ? 'qv-artifact-pdf qv-artifact-pdf--locked' : 'qv-artifact-pdf';
  return address && <iframe className={className} src={address} title={t('artifact.pdf_viewer')} />;
}
