import type { ReactNode } from 'react';
import { useLocale } from '../../i18n/localeStore';
import './skeletons.css';

export function ConversationSkeleton() {
  return (
    <RestoringPlaceholder>
      <SkeletonBar width={150} />
      <SkeletonText widths={[82, 94, 58]} />
      <div className="qv-skeleton-bubble" />
      <SkeletonText widths={[90, 68]} />
    </RestoringPlaceholder>
  );
}

export function PageSkeleton() {
  return (
    <RestoringPlaceholder>
      <SkeletonBar width={84} />
      <SkeletonBar width={230} />
      <SkeletonText widths={[72, 54, 63]} />
    </RestoringPlaceholder>
  );
}

/** The placeholder for a page while its code loads. */
function RestoringPlaceholder({ children }: { children: ReactNode }) {
  const { t } = useLocale();
  return (
    <div role="status" aria-busy className="qv-restoring">
      <span className="qv-visually-hidden">{t('common.loading')}</span>
      {children}
    </div>
  );
}

function SkeletonText({ widths }: { widths: number[] }) {
  return (
    <div className="qv-skeleton-text">
      {widths.map((width) => (
        <SkeletonBar key={width} width={`${width}%`} />
      ))}
    </div>
  );
}

function SkeletonBar({ width }: { width: number | string }) {
  return <div aria-hidden className="qv-skeleton" style={{ width }} />;
}
