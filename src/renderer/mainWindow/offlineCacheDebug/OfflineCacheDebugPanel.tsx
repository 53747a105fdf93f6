import { Alert, Button, Flex, Modal, message, Spin, Table, Typography } from 'antd';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { useEffect, useState } from 'react';
import { callBridge } from '#common/bridge/callBridge.ts';
import type { OfflineCacheStates, RangeTask } from '#common/bridge/offlineCacheDebug.ts';
import { norvo } from '../../norvo.ts';

const refreshIntervalMs = 1000;

/** A developer tool, whose texts are not translated. */
export function openOfflineCacheDebugPanel(): void {
  Modal.info({
    title: '离线缓存调试',
    icon: null,
    width: 900,
    closable: true,
    mask: { closable: true },
    okText: '关闭',
    content: <OfflineCacheDebugPanel />,
  });
}

async function readStates(): Promise<EitherResult<OfflineCacheStates>> {
  try {
    return ok(await norvo.offlineCacheDebug.getStates());
  } catch (exception) {
    return err({ code: 'DEBUG_IPC_FAILED', reason: String(exception) });
  }
}

async function run(accountId: string): Promise<void> {
  try {
    const result = await callBridge(norvo.offlineCacheDebug.run(accountId));
    if (result.isErr()) message.error(result.value.code);
  } catch (exception) {
    message.error(String(exception));
  }
}

function OfflineCacheDebugPanel() {
  const [states, setStates] = useState<EitherResult<OfflineCacheStates>>();
  useEffect(() => {
    const refresh = () => void readStates().then(setStates);
    const timer = setInterval(refresh, refreshIntervalMs);
    refresh();
    return () => clearInterval(timer);
  }, []);

  if (!states) return <Spin />;
  if (states.isErr()) {
    return <Alert type="error" title={states.value.code} description={states.value.reason} />;
  }
  const { scheduler, accounts } = states.value;
  return (
    <Flex vertical gap={16}>
      <Typography.Text type="secondary">
        {`运行 ${scheduler.running.length} · 排队 ${scheduler.queued.length} · 挂起 ${scheduler.suspensionCount}`}
      </Typography.Text>
      {scheduler.pausedScopes.map(({ scope, state, reason }) => (
        <Alert key={scope} type="warning" title={`${scope}: ${state} (${reason})`} />
      ))}
      {accounts.map((account) => (
        <AccountState key={account.accountId} {...account} />
      ))}
    </Flex>
  );
}

const formatTime = (time?: number) =>
  time === undefined || time < 0 ? '—' : new Date(time).toLocaleString('zh-CN');

const rangeColumns = [
  { title: '文件夹', dataIndex: 'folderId' },
  { title: '状态', dataIndex: 'status' },
  { title: '目标时间', dataIndex: 'cutoffAt', render: formatTime },
  { title: '已缓存至', dataIndex: 'oldestDate', render: formatTime },
  { title: '错误', dataIndex: 'error' },
];

function AccountState({ accountId, state }: OfflineCacheStates['accounts'][number]) {
  const cleanup = state?.cleanup;
  const summary = [
    state ? `下次运行 ${formatTime(state.nextReconcileAt)}` : '离线缓存未开启',
    cleanup && `清理 ${cleanup.status}（删除 ${cleanup.removed}，跳过 ${cleanup.skipped}）`,
    cleanup?.error,
  ];
  return (
    <Flex vertical gap={8}>
      <Flex align="center" justify="space-between">
        <Typography.Text strong>{accountId}</Typography.Text>
        <Button size="small" onClick={() => run(accountId)}>
          立即运行
        </Button>
      </Flex>
      <Typography.Text type="secondary">{summary.filter(Boolean).join(' · ')}</Typography.Text>
      {state && (
        <Table<RangeTask>
          size="small"
          rowKey="folderId"
          pagination={false}
          columns={rangeColumns}
          dataSource={state.rangeTasks}
        />
      )}
    </Flex>
  );
}
