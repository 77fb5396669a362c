import type { ReactNode } from 'react';
import { ZibboMascotIcon } from '../../chat/models/ZibboMascotIcon';
import { ToastHost } from '../ToastHost';
import './BootNotice.css';

interface BootNoticeProps {
  /** "alert" interrupts what a screen reader says, "status" waits for its end. */
  role: 'alert' | 'status';
  title: string;
  body: string;
  /** What went wrong with the last answer. */
  problem?: string | false;
  /** The ways on, the best one first. */
  children: ReactNode;
}

/** Fills the window when the app can't open by itself. */
export function BootNotice({ role, title, body, problem, children }: BootNoticeProps) {
  return (
    <main className="qv-boot-notice">
      <div role={role}>
        <ZibboMascotIcon size={40} />
        <h1 className="qv-page-title">{title}</h1>
        <p className="qv-boot-notice-body">{body}</p>
        {problem && (
          <p role="alert" className="qv-notice qv-notice--danger">
            {problem}
          </p>
        )}
      </div>
      <div className="qv-boot-notice-actions">{children}</div>
      {/* A sign-out that fails says so there. */}
      <ToastHost />
    </main>
  );
}
