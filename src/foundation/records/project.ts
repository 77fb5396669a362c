export interface Project {
  id: string;
  name: string;
  description: string;
  instructions: string | null;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

export interface ProjectFile {
  id: string;
  projectId: string;
  fileName: string;
  fileSize: number;
  mimeType: string;
  url: string;
  extractedText: string;
  /** The length before the text was cut, in code points. */
  charCount: number;
  contextTruncated: boolean;
  createdAt: string;
}
