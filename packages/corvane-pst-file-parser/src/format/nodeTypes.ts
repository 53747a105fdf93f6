const NODE_TYPE_COUNT = 32;

export const NORMAL_FOLDER_NODE_TYPE = 0x02;
export const MESSAGE_NODE_TYPE = 0x04;
export const ATTACHMENT_NODE_TYPE = 0x05;

/** The lowest bits of a node's id tell what it holds. */
export const isOfType = (nodeId: number, type: number) => nodeId % NODE_TYPE_COUNT === type;
