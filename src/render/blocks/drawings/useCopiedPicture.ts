import { type RefObject, useEffect, useState } from 'react';
import { NOTHING_KNOWN } from '../../markdown/knownAddresses';
import type { ArtifactFence } from '../../markdown/syntax/artifactFences';
import { diagramLook } from './diagramLook';
import { guardDiagram } from './guardDiagram';
import { renderDiagram } from './renderDiagram';
import { sanitizeSvg } from './sanitizeSvg';

/** The maximum size in a document, in px. Fits between the margins of a page. */
const PICTURE_WIDTH = 640;
const PICTURE_HEIGHT = 800;
/** Pixels for each px, so that the picture is also sharp on paper. */
const SCALE = 2;

/**
 * Returns an `img` element as HTML for a copied drawing or diagram, or null if there is none yet. The picture is drawn
 * when the user selects the figure, because there is no time for it while the selection is copied.
 */
export function useCopiedPicture(
  figure: RefObject<HTMLElement | null>,
  { artifact, content }: ArtifactFence,
  title: string,
): string | null {
  const [picture, setPicture] = useState<{ content: string; src: string; width: number } | null>(null);
  const isDrawn = picture?.content === content;

  useEffect(() => {
    if (isDrawn) return;
    let isCurrent = true;
    const prepare = () => {
      const selection = getSelection();
      if (!figure.current || !selection || selection.isCollapsed) return;
      if (!selection.getRangeAt(0).intersectsNode(figure.current)) return;
      document.removeEventListener('selectionchange', prepare);
      drawPicture(artifact.type, content).then(
        (drawn) => isCurrent && setPicture({ content, ...drawn }),
        // The source is copied instead.
        (error) => console.warn('[drawings] Could not draw the picture to copy:', error),
      );
    };
    document.addEventListener('selectionchange', prepare);
    return () => {
      isCurrent = false;
      document.removeEventListener('selectionchange', prepare);
    };
  }, [figure, artifact.type, content, isDrawn]);

  if (!isDrawn) return null;
  const { src, width } = picture;
  return Object.assign(new Image(), { alt: title, width, src }).outerHTML;
}

async function drawPicture(type: string, content: string): Promise<{ src: string; width: number }> {
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(await drawSvg(type, content))}`;
  // Not `decode`, which browsers delay while the page is busy.
  await new Promise((resolve, reject) => Object.assign(image, { onload: resolve, onerror: reject }));
  const { naturalWidth, naturalHeight } = image;
  const mayGrow = type === 'svg'; // many drawings have no size of their own
  const fitting = Math.min(PICTURE_WIDTH / naturalWidth, PICTURE_HEIGHT / naturalHeight);
  const width = Math.round(naturalWidth * (mayGrow ? fitting : Math.min(fitting, 1)));
  const height = Math.round((width * naturalHeight) / naturalWidth);
  const canvas = Object.assign(document.createElement('canvas'), { width: width * SCALE, height: height * SCALE });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas for the picture');
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return { src: canvas.toDataURL('image/png'), width };
}

/** Returns the drawing for white paper, as XML. */
async function drawSvg(type: string, content: string): Promise<string> {
  if (type === 'svg') return sanitizeSvg(content) ?? '';
  const paper = document.createElement('div');
  paper.dataset.theme = 'light';
  document.body.append(paper);
  // An image can't use the fonts of the page.
  const look = { ...diagramLook(paper), fontFamily: 'sans-serif' };
  paper.remove();
  const svg = guardDiagram(await renderDiagram(content.trim(), { look, width: PICTURE_WIDTH }), NOTHING_KNOWN);
  const root = new DOMParser().parseFromString(svg, 'text/html').querySelector('svg');
  return root ? new XMLSerializer().serializeToString(root) : '';
}
