import { useEffect, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';

/** Shows a PDF in the browser's own viewer. */
export function PdfArtifactViewer({ url }: { url: string }) {
  const { t } = useLocale();
  const [address, setAddress] = useState<string | null>(null);
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => {
    let isCurrent = true;
    let objectUrl: string | undefined;
    readAttachmentBytes(url).then(
      (bytes) => {
        if (!isCurrent) return;
        // With this type, the browser treats the content only as a PDF, whatever the URL has returned.
        objectUrl = URL.createObjectURL(new Blob([bytes], { type: 'application/pdf' }));
        setAddress(objectUrl);
      },
      () => isCurrent && setHasFailed(true),
    );
    return () => {
      isCurrent = false;
      if (objectUrl) URL.revokeObjectURL(objectUrl);
    };
  }, [url]);

  if (hasFailed) return <p className="qv-side-panel-note">{t('artifact.inline.error')}</p>;
  return address && <iframe className="qv-artifact-pdf" src={address} title={t('artifact.pdf_viewer')} />;
}
